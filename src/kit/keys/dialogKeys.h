#pragma once

// From now on a dialog gets the keys back when the desktop gives them to a window that it blocks,
// as some do after a click beside it.
void returnKeysToDialogs();
