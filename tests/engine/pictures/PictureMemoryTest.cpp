#include "pictures/PictureMemory.h"

#include "megabytesInUse.h"

#include <gtest/gtest.h>

TEST(PictureMemory, StaysForTheNextPictureUntilItIsGivenBack)
{
    for (const int kilobytes : {100, 1000, 8 << 10}) {
        PictureMemory::giveBack();
        const int before = megabytesInUse();
        std::vector<cv::Mat> pictures;
        for (int size = 0; size < 100 << 10; size += kilobytes)
            pictures.emplace_back(kilobytes, 1024, CV_8UC1, cv::Scalar(1));
        pictures.clear();
        EXPECT_GT(megabytesInUse(), before + 90) << kilobytes;
        PictureMemory::giveBack();
        EXPECT_LT(megabytesInUse(), before + 10) << kilobytes;
    }
}

TEST(PictureMemory, TellsInPlainWordsWhatWentWrong)
{
    EXPECT_TRUE(failureFrom(std::bad_alloc()).text.contains("memory"));
    const QString text = failureFrom(std::length_error("vector::_M_default_append")).text;
    EXPECT_TRUE(text.contains("picture") && !text.contains("vector")) << text.toStdString();
}
