#include "processor/KXHDRImageProcessor.h"

#include "testScene.h"
#include "wait.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace testScene;

class KXHDRImageProcessorTest : public testing::Test {
protected:
    // Three exposures two stops apart, bright, middle and dark.
    KXHDRImageProcessorTest()
    {
        const cv::Mat light = scene(21);
        for (const int stops : {2, 0, -2}) {
            const cv::Mat pixels = exposed(light, {}, stops);
            const QString path = folder.filePath(QString("%1.png").arg(2 - stops));
            QImage(pixels.data, width, height, int(pixels.step), QImage::Format_RGB888).save(path);
            urls.append(QUrl::fromLocalFile(path));
        }
    }

    struct Load {
        std::shared_ptr<KXHDRImageProcessor> processor = std::make_shared<KXHDRImageProcessor>();
        std::vector<unsigned> phases;
        int answers = 0;
        bool hasPicture = false;
    };
    // Loads and waits; cancels in the given phase.
    void load(Load& load, const QList<QUrl>& files, int cancelledIn = -1)
    {
        load.processor->setHdrMergePhaseCallback([&load, cancelledIn](unsigned phase) {
            load.phases.push_back(phase);
            if (int(phase) == cancelledIn)
                load.processor->cancelImageReader();
        });
        load.processor->loadImageFromURLs(files, false, [&load](const auto& original, const auto&) {
            ++load.answers;
            load.hasPicture = original != nullptr;
        });
        EXPECT_TRUE(processEventsUntil([&] { return load.answers > 0; }));
    }

    QTemporaryDir folder;
    QList<QUrl> urls;
};

TEST_F(KXHDRImageProcessorTest, MergesAndTellsHowFarItIs)
{
    Load merge;
    load(merge, urls);
    ASSERT_TRUE(merge.hasPicture) << merge.processor->loadFailure().toStdString();
    EXPECT_EQ(merge.phases, std::vector<unsigned>({200, 0, 1, 2, 3, 4, 5, 6}));
    EXPECT_EQ(merge.processor->canvasSize(), QSizeF(width, height));
    const QList<double> stops = merge.processor->hdrEVValues();
    ASSERT_EQ(stops.size(), 3);
    EXPECT_GT(stops[0], stops[1] + 1);
    EXPECT_GT(stops[1], stops[2] + 1);

    Load single;
    load(single, {urls[1]});
    ASSERT_TRUE(single.hasPicture);
    EXPECT_EQ(single.phases, std::vector<unsigned>({200, 0, 3, 4, 5, 6}));
    EXPECT_TRUE(single.processor->hdrEVValues().isEmpty());

    // What comparing shows first looks like the rendering that follows.
    std::optional<RenderAnswer> answer;
    merge.processor->render({.longestSide = smallSide, .isClamped = true, .wantsOriginal = true},
        [&](const RenderAnswer& rendered) { answer = rendered; });
    ASSERT_TRUE(processEventsUntil([&] { return answer && answer->original; }));
    const cv::Mat first = merge.processor->originalCroppedLowResImage()->pixels();
    EXPECT_LT(cv::norm(first, answer->original->pixels(), cv::NORM_INF), 0.01);
}

TEST_F(KXHDRImageProcessorTest, EndsWhenCancelledInAnyPhase)
{
    for (const int phase : {200, 0, 1, 2, 3, 4, 5}) {
        Load merge;
        load(merge, urls, phase);
        EXPECT_FALSE(merge.hasPicture) << phase;
        EXPECT_TRUE(merge.processor->isInvalid()) << phase;
        QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
        EXPECT_EQ(merge.answers, 1) << phase;
    }
}
