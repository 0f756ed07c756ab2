#pragma once

#include <cstddef>

constexpr size_t hugePage = 2 << 20;
constexpr size_t smallestInOwnPages = 3 << 19; // of blocks; their sizes are multiples of a page
constexpr size_t smallestOfPicture = 32 << 20; // of a whole one

// Straight from the system, in huge pages: between the small things of malloc, large blocks leave
// holes that grow with every picture. Sizes are multiples of 4096; munmap() takes blocks back. Null
// when there is no memory.
void* freshMemory(size_t size);
