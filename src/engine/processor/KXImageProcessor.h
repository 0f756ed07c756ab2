#pragma once

inline constexpr char kKXImageProcessorImageOrientationDidChange[]
    = "kKXImageProcessorImageOrientationDidChange";

// One picture. Its pixels stay in stored orientation; who shows or writes it turns it.
class KXImageProcessor {
public:
    int orientation() const { return m_orientation; } // EXIF, 1 to 8

    // As seen on the screen: 0 a quarter turn left, 1 right, 2 mirrored left-right, 3 top-bottom.
    void rotateFlip(int direction);

private:
    int m_orientation = 1;
};
