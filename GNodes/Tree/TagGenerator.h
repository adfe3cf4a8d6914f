#pragma once

// Fresh tags for nodes: 1, 2, 3, ...
namespace TagGenerator {
int genNextTagId();
void initializeTagId();  // the next one is 1 again
}
