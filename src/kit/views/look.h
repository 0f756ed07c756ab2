#pragma once

// Makes the whole program dark and gray, so that it doesn't change how the picture in its middle
// looks. Once, before the first window.
void useDarkLook();
