#pragma once

class KXSSliderView;

// Lets screen readers find sliders by title and number, and move them.
void makeSlidersAccessible();
void tellValueToScreenReader(KXSSliderView* slider);
