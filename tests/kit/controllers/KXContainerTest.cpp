#include "controllers/KXContainer.h"
#include "controllers/KXCollapsedContainer.h"

#include "time/KXTestClock.h"
#include "wait.h"

#include <QPushButton>
#include <QTest>
#include <QVBoxLayout>

#include <gtest/gtest.h>

TEST(KXContainer, HoldsPanels)
{
    QWidget filling, other, centered;
    centered.setFixedSize(40, 20);
    KXContainer container;
    container.resize(200, 100);
    container.addContentWithFitToSize(&filling);
    container.addContentWithFitToSize(nullptr);
    container.addContentWithAlignCenter(&centered, 10, -5);
    container.show();
    EXPECT_EQ(filling.size(), QSize(200, 100));
    EXPECT_EQ(centered.geometry(), QRect(90, 35, 40, 20));
    container.resize(300, 100);
    EXPECT_EQ(centered.geometry(), QRect(140, 35, 40, 20));

    container.updateContentWithFitToSize(&other);
    EXPECT_EQ(other.parent(), &container);
    EXPECT_FALSE(filling.parent() || centered.parent());

    container.updateContentWithFitToSize(&filling);
    EXPECT_TRUE(filling.isVisible()) << "It was taken out, not hidden";
    container.removeContent();
}

TEST(KXContainer, CanRefuseClicks)
{
    int clicks = 0;
    QWidget panel;
    auto* button = new QPushButton(&panel);
    QObject::connect(button, &QPushButton::clicked, [&] { ++clicks; });
    KXContainer container;
    container.addContentWithFitToSize(&panel);
    container.resize(200, 100);
    container.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&container));
    const auto click = [&] {
        const QPoint place = button->mapTo(&container, button->rect().center());
        QTest::mouseClick(container.windowHandle(), Qt::LeftButton, {}, place);
    };
    container.setUserInteractionDisabled(true);
    click();
    EXPECT_EQ(clicks, 0);
    container.setUserInteractionDisabled(false);
    click();
    EXPECT_EQ(clicks, 1);
    container.removeContent();
}

TEST(KXCollapsedContainer, FoldsItsContent)
{
    KXTestClock clock;
    QWidget panel;
    auto* rows = new QVBoxLayout(&panel);
    rows->setContentsMargins({});
    auto* section = new KXCollapsedContainer;
    rows->addWidget(section);
    rows->addStretch();
    auto* content = new QWidget;
    content->setFixedHeight(100);
    section->addContentView(content, 10);
    panel.resize(200, 400);
    panel.show();
    EXPECT_FALSE(section->isVisible());

    section->setVisible(true);
    QCoreApplication::sendPostedEvents();
    EXPECT_EQ(section->height(), 110);

    section->setVisible(false, true);
    clock.advance(0.15);
    EXPECT_GT(section->height(), 20);
    EXPECT_LT(section->height(), 90);
    EXPECT_EQ(content->height(), 100);

    section->setVisible(true, true); // before it was folded
    clock.advance(1);
    QCoreApplication::sendPostedEvents();
    EXPECT_TRUE(section->isVisible());
    EXPECT_EQ(section->height(), 110);

    section->setVisible(false, true);
    clock.advance(1);
    EXPECT_FALSE(section->isVisible());

    section->setVisible(true, true);
    content->updateGeometry(); // as a list that is filled while it unfolds
    QCoreApplication::sendPostedEvents();
    clock.advance(1);
    QCoreApplication::sendPostedEvents();
    content->setFixedHeight(150); // and later gets more rows
    EXPECT_TRUE(processEventsUntil([&] { return section->height() == 160; }));
    section->setVisible(false);

    section->setVisible(true, true);
    clock.advance(0.1);
    delete content; // with its controller
    clock.advance(1);
    EXPECT_TRUE(section->isVisible());
}
