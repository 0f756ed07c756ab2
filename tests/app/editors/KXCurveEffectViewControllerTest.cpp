#include "EffectEditorTest.h"
#include "dragging.h"

#include "editors/KXCurveEffectViewController.h"

static constexpr double kSide = 199; // points from black to white

// In the view, of two levels.
static QPoint at(const KXCurveView& view, double x, double y)
{
    const QRect area = KXCurveView::curveBounds();
    return {int(std::round(area.x() + x * kSide)),
        view.height() - int(std::round(area.y() + y * kSide))};
}

static QPoint below(const KXCurveView& view, double x) // at the points for black, gray and white
{
    return {int(std::round(5 + x * 200)), view.height() - 7};
}

static std::string textOf(const KXToneCurve& curve)
{
    QStringList numbers{QString::number(curve.power, 'f', 2)};
    for (const QPointF& point : curve.controlPoints)
        numbers << QString("%1 %2").arg(point.x(), 0, 'f', 2).arg(point.y(), 0, 'f', 2);
    return numbers.join(", ").toStdString();
}

TEST(KXCurveView, IsDrawnWithTheMouse)
{
    const QList<QPointF> bent{{0, 0}, {0.3, 0.5}, {0.6, 0.7}, {1, 1}};
    const struct {
        const char* what;
        QList<QPointF> knots;
        std::function<void(KXCurveView&)> gesture;
        const char* result;
        int reports;
    } cases[] = {
        {"a click adds a knot", {{0, 0}, {1, 1}},
            [](auto& view) { QTest::mouseClick(&view, Qt::LeftButton, {}, at(view, 0.5, 0.7)); },
            "0.50, 0.00 0.00, 0.50 0.70, 1.00 1.00", 1},
        {"and can drag it on, even out", {{0, 0}, {1, 1}},
            [](auto& view) { dragMouse(view, at(view, 0.5, 0.7), at(view, 0.3, 1.2)); },
            "0.50, 0.00 0.00, 0.30 1.00, 1.00 1.00", 2},
        {"but not before the first one", {{0.3, 0}, {1, 1}},
            [](auto& view) { QTest::mouseClick(&view, Qt::LeftButton, {}, at(view, 0.1, 0.7)); },
            "0.50, 0.30 0.00, 1.00 1.00", 0},
        {"a double click takes it away", bent,
            [](auto& view) { QTest::mouseDClick(&view, Qt::LeftButton, {}, at(view, 0.3, 0.5)); },
            "0.50, 0.00 0.00, 0.60 0.70, 1.00 1.00", 1},
        {"past the next knot", bent,
            [](auto& view) { dragMouse(view, at(view, 0.3, 0.5), at(view, 0.8, 0.9)); },
            "0.50, 0.00 0.00, 0.60 0.70, 0.80 0.90, 1.00 1.00", 1},
        {"back past two", {{0, 0}, {0.3, 0.3}, {0.5, 0.5}, {0.8, 0.8}, {1, 1}},
            [](auto& view) { dragMouse(view, at(view, 0.8, 0.8), at(view, 0.1, 0.2)); },
            "0.50, 0.00 0.00, 0.10 0.20, 0.30 0.30, 0.50 0.50, 1.00 1.00", 1},
        {"never onto another one", bent,
            [](auto& view) { dragMouse(view, at(view, 0.3, 0.5), at(view, 0.61, 0.2)); },
            "0.50, 0.00 0.00, 0.30 0.50, 0.60 0.70, 1.00 1.00", 0},
        {"dragged out it goes away", bent,
            [](auto& view) { dragMouse(view, at(view, 0.6, 0.7), at(view, 0.6, 1.1)); },
            "0.50, 0.00 0.00, 0.30 0.50, 1.00 1.00", 2},
        {"an end takes the others along", bent,
            [](auto& view) { dragMouse(view, at(view, 1, 1), at(view, 0.995, 0.5)); },
            "0.50, 0.00 0.00, 0.30 0.25, 0.60 0.35, 0.99 0.50", 1},
        {"the black point", {{0, 0}, {1, 1}},
            [](auto& view) { dragMouse(view, below(view, 0), below(view, 0.25)); },
            "0.50, 0.25 0.00, 1.00 1.00", 1},
        {"stops before the white one", {{0, 0}, {0.5, 1}},
            [](auto& view) { dragMouse(view, below(view, 0), below(view, 0.45)); },
            "0.50, 0.00 0.00, 0.50 1.00", 0},
        {"the gray point moves the knots along", {{0, 0}, {0.5, 0.5}, {1, 1}},
            [](auto& view) { dragMouse(view, below(view, 0.5), below(view, 0.7)); },
            "0.70, 0.00 0.00, 0.62 0.50, 1.00 1.00", 1},
        {"a double click brings it back", {{0, 0}, {1, 1}},
            [](auto& view) {
                dragMouse(view, below(view, 0.5), below(view, 0.7));
                QTest::mouseDClick(&view, Qt::LeftButton, {}, below(view, 0.7));
            },
            "0.50, 0.00 0.00, 1.00 1.00", 2},
    };
    for (const auto& [what, knots, gesture, result, expectedReports] : cases) {
        KXCurveView view;
        view.show();
        view.setToneCurve(KXToneCurve::curveWithPoints(knots, 0.5));
        int reports = 0;
        view.action = [&] { ++reports; };
        gesture(view);
        EXPECT_EQ(textOf(view.toneCurve()), result) << what;
        EXPECT_EQ(reports, expectedReports) << what;
    }
}

TEST(KXCurveView, IsDrawnWithTheKeyboard)
{
    using namespace Qt;
    const struct {
        const char* what;
        std::vector<int> keys;
        const char* result;
    } cases[] = {
        {"the black end first", {Key_Up, Key_Up}, "0.50, 0.00 0.01, 1.00 1.00"},
        {"a new knot is chosen", {Key_Insert, Key_Up, Key_Up},
            "0.50, 0.00 0.00, 0.50 0.51, 1.00 1.00"},
        {"and taken away", {Key_Insert, Key_Insert, Key_Delete},
            "0.50, 0.00 0.00, 0.50 0.50, 1.00 1.00"},
        {"the last one", {Key_PageUp, Key_PageUp, Key_Down, Key_Down},
            "0.50, 0.00 0.00, 1.00 0.99"},
        {"the gray point", {Key_PageDown, Key_PageDown, Key_Right, Key_Right},
            "0.51, 0.00 0.00, 1.00 1.00"},
        {"back in the middle", {Key_PageDown, Key_Right, Key_Delete}, "0.50, 0.00 0.00, 1.00 1.00"},
    };
    for (const auto& [what, keys, result] : cases) {
        KXCurveView view;
        for (const int key : keys)
            QTest::keyClick(&view, Qt::Key(key));
        EXPECT_EQ(textOf(view.toneCurve()), result) << what;
    }
}

TEST_F(EffectEditorTest, CurvesOfAllChannelsFollowTheHistory)
{
    const auto editor = std::dynamic_pointer_cast<KXCurveEffectViewController>(editorOf("Curves"));
    KXCurveView& view = *editor->curveView;
    const qint64 level = document->historyManager()->currentLevelOfHistory();
    dragMouse(view, at(view, 0.5, 0.5), at(view, 0.5, 0.7));
    EXPECT_EQ(parameter("RGB")->optionalData().toList().size(), 7);
    editor->redButton->click();
    EXPECT_EQ(textOf(view.toneCurve()), "0.50, 0.00 0.00, 1.00 1.00");
    ASSERT_EQ(view.additionalCurves.size(), 3u);
    EXPECT_FALSE(view.additionalCurves.front().curve.isIdentical());
    dragMouse(view, at(view, 1, 1), at(view, 1, 0.8));
    EXPECT_EQ(document->historyManager()->currentLevelOfHistory(), level + 2);

    document->historyManager()->undo();
    EXPECT_EQ(textOf(view.toneCurve()), "0.50, 0.00 0.00, 1.00 1.00");
    document->historyManager()->undo();
    EXPECT_TRUE(view.additionalCurves.front().curve.isIdentical());
    document->historyManager()->redo();
    editor->rgbButton->click();
    EXPECT_EQ(textOf(view.toneCurve()), "0.50, 0.00 0.00, 0.50 0.70, 1.00 1.00");

    // Undone under the hand, it lets go.
    QTest::mousePress(&view, Qt::LeftButton, {}, at(view, 0.8, 0.3));
    EXPECT_EQ(view.toneCurve().controlPoints.size(), 4);
    document->historyManager()->undo();
    document->historyManager()->undo();
    QTest::mouseRelease(&view, Qt::LeftButton, {}, at(view, 0.8, 1.2));
    EXPECT_EQ(textOf(view.toneCurve()), "0.50, 0.00 0.00, 1.00 1.00");

    // Given back and taken by another filter, it follows that one.
    const auto former = parameter("RGB");
    editorOf("Curves");
    editor->setViewModel(nullptr);
    former->reset();
    editor->setViewModel(
        std::make_shared<KXEffectViewModel>(document, filter, filter->effects().front()));
    EXPECT_EQ(textOf(view.toneCurve()), "0.50, 0.00 0.00, 1.00 1.00");
    parameter("RGB")->setOptionalData(QVariantList{0.7, 0, 0, 1, 1}, DataType::ToneCurve);
    EXPECT_EQ(textOf(view.toneCurve()), "0.70, 0.00 0.00, 1.00 1.00");
}

TEST_F(EffectEditorTest, AClickOnTheCurvePartsKeysIntoSteps)
{
    const auto editor = std::dynamic_pointer_cast<KXCurveEffectViewController>(editorOf("Curves"));
    KXCurveView& view = *editor->curveView;
    const auto history = document->historyManager();
    const qint64 level = history->currentLevelOfHistory();
    QTest::keyClick(&view, Qt::Key_Up);
    QTest::keyClick(&view, Qt::Key_Up);
    EXPECT_EQ(history->currentLevelOfHistory(), level + 1);
    QTest::mouseClick(&view, Qt::LeftButton, {}, at(view, 1, 1));
    QTest::keyClick(&view, Qt::Key_Down);
    EXPECT_EQ(history->currentLevelOfHistory(), level + 2);
}

TEST_F(EffectEditorTest, BehindTheCurvesLiesTheLightThatTheyWorkOn)
{
    const auto tone = processor->effectsProvider()->makeAdjustmentLayerWithIdentifier(
        "HDRBasicAdjustmentLayer", processor->activeLayer());
    processor->activeLayer()->addLayer(tone);
    const auto editor = std::dynamic_pointer_cast<KXCurveEffectViewController>(editorOf("Curves"));
    const auto bars = [&] { return editor->histogramView->histogramImage({256, 50}); };
    const QImage none = bars();
    ASSERT_TRUE(processEventsUntil([&] { return bars() != none; }));

    const QImage before = bars();
    const auto show = [&] { // a new picture
        document->setProcessedThumbnail(KXImage::fromImage(QImage(1, 1, QImage::Format_RGB32)));
    };
    parameter("RGB")->setOptionalData(QVariantList{0.5, 0, 0.5, 1, 1}, DataType::ToneCurve);
    show();
    QTest::qWait(300);
    EXPECT_EQ(bars(), before) << "not what they make of it";
    tone->effects().front()->parameterWithIdentifier("Exposure")->setValue(50);
    show();
    EXPECT_TRUE(processEventsUntil([&] { return bars() != before; }));
}
