#include "WindowTest.h"

#include <QLabel>

TEST_F(WindowTest, TheSidePanelTellsAboutThePicture)
{
    showPicture();
    const auto text = [&](const char* name) { return find<QLabel>(name)->text(); };
    const auto processor = document->imageProcessor();
    state->configureWithOriginalImage(nullptr);
    EXPECT_EQ(text("sizeLabel"), "60 x 40 px");
    EXPECT_EQ(text("bitsLabel"), "8-bit") << "though its file has gone meanwhile";
    processor->rotateFlip(Turn::Left);
    EXPECT_EQ(text("sizeLabel"), "40 x 60 px");

    for (const char* name : {"histogramButton", "infoButton"}) {
        const bool wasOn = find(name)->isChecked();
        find(name)->click();
        EXPECT_NE(find(name)->isChecked(), wasOn);
        find(name)->click();
    }
    state->setHistogramVisible(!state->isHistogramVisible());
    EXPECT_EQ(find("histogramButton")->isChecked(), state->isHistogramVisible());
    state->setHistogramVisible(true); // the next document remembers it
}
