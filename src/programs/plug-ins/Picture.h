#pragma once

#include <opencv2/core.hpp>

#include <memory>

struct tiff;

// The picture that the editor hands over. Only its pixels change: size, profile and all else stay.
class Picture {
public:
    explicit Picture(const char* path);

    cv::Mat pixels; // CV_16UC3: red, green and blue, display values
    std::string profile() const; // ICC
    bool save(); // into the same file; false when that fails

private:
    template <class Transfer> bool forEachStrip(Transfer transfer);

    const std::unique_ptr<tiff, void (*)(tiff*)> m_file;
};
