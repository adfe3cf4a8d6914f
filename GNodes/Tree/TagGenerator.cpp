/*
 * Counts up atomically, so threads asking at once get different tags.
 */
#include "GNodes/Tree/TagGenerator.h"
#include <atomic>

static constinit std::atomic<int> s_lastTag{0};

int TagGenerator::genNextTagId() { return ++s_lastTag; }
void TagGenerator::initializeTagId() { s_lastTag = 0; }
