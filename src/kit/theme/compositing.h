#pragma once

// Whether windows may be translucent, so that a menu can have round corners. Without it they would
// be black.
bool isCompositing();
