#include "tools/KXPolygonView.h"

#include "canvas/KXImageView.h"
#include "canvas/KXImageViewDelegate.h"
#include "pictures/KXImage.h"

#include <QHBoxLayout>
#include <QPushButton>
#include <QTest>

#include <gtest/gtest.h>

namespace {

// A tool of which only the lasso counts, on a photograph of 600 x 400 that is seen as large as it
// is from (40, 40), with a button beside it.
class KXPolygonViewTest : public testing::Test, public CanvasTool, public KXImageViewDelegate {
protected:
    KXPolygonViewTest()
    {
        canvas->delegate = this;
        canvas->setTool(this);
        canvas->setFixedSize(680, 480);
        button->setFixedSize(100, 480);
        auto* row = new QHBoxLayout(&window);
        row->setContentsMargins({});
        row->setSpacing(0);
        row->addWidget(canvas);
        row->addWidget(button);
        QObject::connect(button, &QPushButton::clicked, [this] { ++buttonClicks; });
        QImage photograph(600, 400, QImage::Format_RGB32);
        photograph.fill(Qt::black);
        canvas->configureForOriginalImageWithSize({600, 400});
        canvas->configureForImage(KXImage::fromImage(photograph), {600, 400}, {});
        lasso->callback = [this](const QPolygonF& path) { paths << path; };
        activate(window);
    }
    ~KXPolygonViewTest() override { canvas->setTool(nullptr); }

    bool leftMouseDown(const KXMouseEvent& event) override
    {
        if (lasso)
            lasso->leftMouseDown(event);
        return true;
    }
    void paint(QPainter& painter) const override
    {
        if (lasso)
            lasso->paint(painter);
    }

    static void activate(QWidget& shown)
    {
        shown.show();
        shown.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&shown));
    }
    void click(QPoint place, Qt::MouseButton mouseButton = Qt::LeftButton)
    {
        QTest::mouseClick(window.windowHandle(), mouseButton, {}, place);
    }
    // Over the black photograph.
    bool isPainted(QPoint place) const
    {
        return canvas->grab(QRect(place, QSize(1, 1))).toImage().pixelColor(0, 0) != Qt::black;
    }

    QWidget window;
    KXImageView* canvas = new KXImageView(false);
    QPushButton* button = new QPushButton;
    std::unique_ptr<KXPolygonView> lasso = std::make_unique<KXPolygonView>(*canvas);
    QList<QPolygonF> paths;
    int buttonClicks = 0;
};

} // namespace

TEST_F(KXPolygonViewTest, ClosesAPolygonOfThePhotograph)
{
    const QPolygonF expected({{60, 60}, {260, 60}, {260, 160}});
    const auto draw = [this] {
        for (const QPoint corner : {QPoint(100, 100), QPoint(300, 100), QPoint(300, 200)})
            click(corner);
    };
    draw();
    EXPECT_TRUE(paths.isEmpty());
    click({106, 94});
    EXPECT_EQ(paths, QList({expected})) << "near the first corner";

    draw();
    QTest::mouseDClick(window.windowHandle(), Qt::LeftButton, {}, {400, 300});
    ASSERT_EQ(paths.size(), 2) << "by a double click";
    EXPECT_EQ(paths[1], QPolygonF(expected) << QPointF(360, 260));

    draw();
    click({720, 100}); // the button
    click({500, 440}, Qt::RightButton);
    click({100, 100});
    ASSERT_EQ(paths.size(), 3);
    EXPECT_EQ(paths[2], QPolygonF(expected) << QPointF(680, 60) << QPointF(460, 400))
        << "with corners beside the photograph";
    EXPECT_EQ(buttonClicks, 0);

    QTest::mouseDClick(window.windowHandle(), Qt::LeftButton, {}, {200, 200});
    EXPECT_EQ(paths.size(), 3) << "without an area";
}

TEST_F(KXPolygonViewTest, YieldsToItsWaysOut)
{
    const auto begin = [this] {
        click({100, 100});
        click({200, 100});
    };
    KXPolygonView::addWayOut(button);
    begin();
    click({720, 100}, Qt::RightButton);
    EXPECT_TRUE(isPainted({150, 100})) << "a corner";
    QTest::mousePress(window.windowHandle(), Qt::LeftButton, {}, {720, 100});
    QTest::mouseRelease(window.windowHandle(), Qt::LeftButton, {}, {300, 300});
    EXPECT_TRUE(isPainted({150, 100})) << "let go beside it";
    EXPECT_EQ(buttonClicks, 0);

    click({720, 100});
    EXPECT_EQ(buttonClicks, 1);
    EXPECT_FALSE(isPainted({150, 100}));
    begin();
    button->setEnabled(false);
    click({720, 100});
    EXPECT_TRUE(isPainted({150, 100})) << "a disabled one is a place as any other";
    EXPECT_TRUE(paths.isEmpty());
}

TEST_F(KXPolygonViewTest, GivesBackAllInput)
{
    QWidget other;
    const struct {
        const char* what;
        std::function<void()> end;
    } cases[] = {
        {"a key", [&] { QTest::keyClick(window.windowHandle(), Qt::Key_B); }},
        {"the wheel",
            [&] {
                QWheelEvent event({200, 200}, window.mapToGlobal(QPoint(200, 200)), {}, {0, 120},
                    Qt::NoButton, {}, Qt::NoScrollPhase, false);
                QApplication::sendEvent(window.windowHandle(), &event);
            }},
        {"another window",
            [&] {
                activate(other);
                activate(window);
            }},
        {"closing",
            [&] {
                QTest::mouseDClick(window.windowHandle(), Qt::LeftButton, {}, {300, 300});
            }},
        {"the end of the lasso", [&] { lasso = nullptr; }},
    };
    for (int clicks = 0; const auto& [what, end] : cases) {
        click({100, 100});
        click({200, 100});
        QTest::keyClick(window.windowHandle(), Qt::Key_Shift); // alone it does nothing
        click({720, 100});
        EXPECT_EQ(buttonClicks, clicks) << what;
        EXPECT_TRUE(isPainted({150, 100})) << what;
        end();
        EXPECT_FALSE(isPainted({150, 100})) << what;
        EXPECT_TRUE(canvas->hasFocus()) << what;
        click({720, 100});
        EXPECT_EQ(buttonClicks, ++clicks) << what;
    }
    EXPECT_EQ(paths.size(), 1);
}
