#pragma once

// Tools for developers, and what the product doesn't offer yet: at the end of the menu bar.
void addDeveloperMenu();
