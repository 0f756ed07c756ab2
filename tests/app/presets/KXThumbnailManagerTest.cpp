#include "presets/KXThumbnailManager.h"

#include "layers/KXMask.h"
#include "loadedPicture.h"
#include "looks/KXPresetService.h"
#include "processor/KXPresetHelpers.h"

#include <opencv2/imgproc.hpp>

#include <QPainter>

namespace {

struct ThumbnailTest : testing::Test {
    const std::shared_ptr<KXImageProcessor> processor = picture();
    KXThumbnailManager manager;
    KXPresets presets = KXPresetService::loadPresetsFromGroupIdentifier("Landscape");
    QStringList updated; // names, in the order in which they came
    size_t asked = 0; // for the next look; at the end once in vain

    ThumbnailTest()
    {
        processor->setHistoryManager(std::make_shared<KXHistoryManager>());
        manager.wantedPresets = [this] {
            ++asked;
            return presets;
        };
        manager.didUpdate = [this](const QString& uuid) {
            updated << KXPresetService::extractPresetWithUUID(uuid)->name();
        };
        manager.setSize({90, 60});
        manager.setImageProcessor(processor);
    }

    // Colors that a wrong place or orientation would change.
    static std::shared_ptr<KXImageProcessor> picture()
    {
        const QTemporaryDir folder;
        QImage photograph(600, 400, QImage::Format_RGB888);
        QPainter painter(&photograph);
        QLinearGradient colors(0, 0, 600, 400);
        colors.setStops({{0, "#203a70"}, {0.5, "#c08a60"}, {1, "#e8f0d0"}});
        painter.fillRect(photograph.rect(), colors);
        painter.fillRect(40, 40, 160, 120, QColor("#408040"));
        painter.end();
        photograph.save(folder.filePath("photograph.png"));
        return loadedPicture({QUrl::fromLocalFile(folder.filePath("photograph.png"))});
    }

    QStringList update() // those that are new after that
    {
        updated.clear();
        asked = 0;
        manager.updateThumbnails(0);
        EXPECT_TRUE(processEventsUntil([&] { return asked > presets.size(); }));
        return updated;
    }

    // What the canvas would show of the middle.
    QImage shown() const
    {
        RenderAnswer answer = RenderQueue::run({.picture = processor->snapshot(), .depth = 8});
        const QImage upright
            = answer.image->imageByApplyingOrientation(processor->orientation())->CGImage();
        QRectF middle(QPointF(), QSizeF(90, 60).scaled(upright.size(), Qt::KeepAspectRatio));
        middle.moveCenter(QRectF(upright.rect()).center());
        return upright.copy(middle.toRect()).scaled(90, 60, {}, Qt::SmoothTransformation);
    }

    static double difference(const QImage& a, const QImage& b) // mean, of 255
    {
        EXPECT_EQ(a.size(), b.size());
        double sum = 0;
        for (int y = 0; y < a.height(); ++y)
            for (int x = 0; x < a.width(); ++x)
                sum += std::abs(qRed(a.pixel(x, y)) - qRed(b.pixel(x, y)))
                    + std::abs(qBlue(a.pixel(x, y)) - qBlue(b.pixel(x, y)));
        return sum / 2 / a.width() / a.height();
    }
};

}

TEST_F(ThumbnailTest, AThumbnailIsWhatAClickGives)
{
    HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({600, 400});
    crop.setCropRect({20, 100, 500, 290});
    processor->setCropDescription(crop);
    for (const int orientation : {1, 6}) {
        processor->setOrientationSilent(orientation);
        for (const auto& preset : presets) {
            EXPECT_LT(difference(manager.thumbnail("of no look"), shown()), 2) << "before any look";
            update();
            KXPresetHelpers::installLayersCreatedWithPreset(preset, processor);
            EXPECT_LT(difference(manager.thumbnail(preset->uuid()), shown()), 2.5)
                << preset->name().toStdString() << orientation;
            processor->historyManager()->undo();
        }
    }
}

TEST_F(ThumbnailTest, LetsGoOfAPhotographThatIsClosed)
{
    auto closed = picture();
    const std::weak_ptr photograph = closed->snapshot()->layers.front()->source;
    manager.setImageProcessor(closed);
    update();
    EXPECT_FALSE(manager.thumbnail("of no look").isNull());
    closed = nullptr;
    manager.setImageProcessor(nullptr);
    EXPECT_TRUE(processEventsUntil([&] { return photograph.expired(); }));
}

TEST_F(ThumbnailTest, RendersOnlyWhatHasChanged)
{
    QStringList all;
    for (const auto& preset : presets)
        all << preset->name();
    EXPECT_EQ(update(), all) << "in the wanted order";

    const auto photograph = processor->activeLayer();
    KXPresetHelpers::installLayersCreatedWithPreset(presets[1], processor);
    photograph->setEffectsAmount(0.3);
    photograph->createMask();
    EXPECT_EQ(update(), QStringList()) << "a look takes their place";
    processor->setActiveLayer(processor->createLayer());
    EXPECT_EQ(update(), all) << "on top of the first look";
    photograph->setAmount(0.5);
    photograph->setEffectsAmount(0.9);
    EXPECT_EQ(update(), all);

    presets.push_back(KXPresetService::loadPresetsFromGroupIdentifier("Basic").front());
    EXPECT_EQ(update(), QStringList(presets.back()->name()));
}
