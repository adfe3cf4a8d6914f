/*
 * Creates and destroys the owning holder where GText is a complete type, which deleting it
 * requires.
 */
#include "GNodes/Text/GTextHolder.h"
#include "GNodes/Text/GText.h"

GTextHolderOwner::GTextHolderOwner(GText* text) : m_text(text) {}
GTextHolderOwner::~GTextHolderOwner() = default;
