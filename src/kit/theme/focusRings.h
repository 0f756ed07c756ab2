#pragma once

// Takes the ring off the focused control as soon as the mouse is used again; the next Tab brings it
// back. Qt would keep it for as long as the window lives.
void hideFocusRingsWhenPressed();
