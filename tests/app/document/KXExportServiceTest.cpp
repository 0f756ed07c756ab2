#include "../opening/OpeningTest.h"

#include "document/KXExportService.h"
#include "rendering/Renderer.h"

namespace {

class KXExportServiceTest : public OpeningTest {
protected:
    KXExportServiceTest() { open({photograph("a.tif")}); }

    Result<KXExportService::Image> render(const KXExportService::Request& request)
    {
        std::optional<Result<KXExportService::Image>> answer;
        document()->exportService().generateImageForExport(
            request, [&](const auto& image) { answer = image; });
        EXPECT_TRUE(processEventsUntil([&] { return answer.has_value(); }));
        return *answer;
    }
    cv::Mat pixels(const KXExportService::Request& request) { return (*render(request))->pixels(); }
};

}

TEST_F(KXExportServiceTest, RendersOnceUntilThePictureChanges)
{
    const cv::Mat first = pixels({.newSize = {300, 200}});
    EXPECT_EQ(pixels({.newSize = {300, 200}}).data, first.data);

    // Who wants 8 bits doesn't get 16, nor the other way round.
    EXPECT_EQ(pixels({.newSize = {300, 200}, .colorSpace = 1, .depth = 8}).type(), CV_8UC3);
    EXPECT_EQ(pixels({.newSize = {300, 200}}).type(), CV_16UC3);
    const cv::Mat again = pixels({.newSize = {300, 200}});
    EXPECT_EQ(pixels({.newSize = {300, 200}}).data, again.data);

    document()->imageProcessor()->createLayer();
    EXPECT_NE(pixels({.newSize = {300, 200}}).data, again.data);
    EXPECT_EQ(pixels({.newSize = {150, 100}}).cols, 150);
}

TEST_F(KXExportServiceTest, TurnsAndEnlargesAPictureOnItsSide)
{
    const cv::Mat lying = pixels({.newSize = {300, 200}});
    document()->imageProcessor()->rotateFlip(Turn::Right);
    const cv::Mat upright = pixels({.newSize = {200, 300}});
    cv::Mat turned;
    cv::rotate(lying, turned, cv::ROTATE_90_CLOCKWISE);
    EXPECT_EQ(cv::norm(upright, turned, cv::NORM_INF), 0);

    cv::Mat reduced;
    cv::resize(pixels({.newSize = {600, 900}}), reduced, {200, 300}, 0, 0, cv::INTER_AREA);
    EXPECT_LT(cv::norm(reduced, upright, cv::NORM_L1) / double(3 * upright.total()), 300);
}

TEST_F(KXExportServiceTest, AnswersEveryRequest)
{
    std::stop_source stop;
    stop.request_stop();
    QStringList answers;
    const auto ask = [&](const char* name, const KXExportService::Request& request) {
        document()->exportService().generateImageForExport(request, [&, name](const auto& image) {
            answers << (image ? name : image.error().text);
            EXPECT_TRUE(isUsable()) << "the window is free";
        });
    };
    ask("first", {.newSize = {300, 200}});
    ask("cancelled", {.newSize = {30, 20}, .stop = stop.get_token()});
    ask("last", {.newSize = {150, 100}, .silent = true});
    EXPECT_TRUE(processEventsUntil([&] { return answers.size() == 3; }));
    EXPECT_EQ(answers, (QStringList{"first", renderWasCancelled, "last"}));

    document()->setImageProcessor(nullptr);
    EXPECT_FALSE(render({.newSize = {300, 200}}));
    EXPECT_TRUE(isUsable());
}
