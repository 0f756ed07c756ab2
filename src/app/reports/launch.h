#pragma once

// Begins the counting of what the program is used for; at its start, once.
void reportLaunch();
