#pragma once

// What every program does that edits pictures, before anything else.
void setUpUserData(); // where it lies and what it holds at first
void setUpWindows(); // how they look, who asks the user, and who gets the keys
