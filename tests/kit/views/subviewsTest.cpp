#include "views/subviews.h"

#include "views/KXAbstractBackgroundView.h"
#include "wait.h"

#include <QCursor>
#include <QLabel>
#include <QMouseEvent>
#include <QPushButton>
#include <QVBoxLayout>

#include <gtest/gtest.h>

static void click(QWidget* window, QPoint position)
{
    QWidget* view = window->childAt(position);
    const QPointF local = view->mapFrom(window, position);
    for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
        QMouseEvent event(
            type, local, view->mapToGlobal(local), Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(view, &event);
    }
}

TEST(Subviews, AnEmbeddedViewFillsItsContainer)
{
    QWidget slot, window;
    auto* rows = new QVBoxLayout(&window);
    rows->addWidget(new QLabel("the main view"));

    for (QWidget* container : {&slot, &window}) {
        QWidget older;
        auto* view = new QWidget(&older);
        view->setMinimumSize(70, 50);
        container->show();
        embedInContainer(view, container);
        for (const QSize size : {QSize(300, 200), QSize(400, 100)}) {
            container->resize(size);
            EXPECT_TRUE(processEventsUntil([&] { return view->size() == size; }));
            EXPECT_EQ(view->pos(), QPoint());
        }
        EXPECT_TRUE(view->isVisible());
    }
    EXPECT_EQ(slot.minimumSizeHint(), QSize(70, 50)) << "a slot is as large as its content";
}

TEST(Subviews, AFreeViewKeepsItsPlaceAndAHiddenOneStaysHidden)
{
    QWidget window;
    window.show();
    auto* free = new QWidget;
    free->setGeometry(10, 20, 30, 40);
    free->hide();
    addSubview(free, &window, 1);
    EXPECT_EQ(free->geometry(), QRect(10, 20, 30, 40));
    EXPECT_FALSE(free->isVisible());

    QWidget alone;
    addSuperviewSizedConstraints(&alone);
    EXPECT_EQ(alone.layout(), nullptr);
}

TEST(Subviews, ADisabledViewTakesTheClicksOfAllInIt)
{
    int inside = 0;
    KXAbstractBackgroundView view;
    view.resize(200, 100);
    const auto addButton = [&](int x) {
        auto* button = new QPushButton(&view);
        button->setGeometry(x, 0, 100, 100);
        button->show();
        QObject::connect(button, &QPushButton::clicked, [&] { ++inside; });
    };
    addButton(0);
    view.show();

    view.setUserInteractionEnabled(false);
    addButton(100); // rows may be made anew meanwhile
    click(&view, {50, 50});
    click(&view, {150, 50});
    EXPECT_EQ(inside, 0);
    view.setUserInteractionEnabled(true);
    click(&view, {50, 50});
    click(&view, {150, 50});
    EXPECT_EQ(inside, 2);
}

TEST(Subviews, TheMouseIsMeasuredFromTheBottom)
{
    QWidget view;
    view.setGeometry(100, 100, 200, 100);
    EXPECT_EQ(mouseLocation(&view), QPointF(0, 0));
    view.show();
    QCursor::setPos(view.mapToGlobal(QPoint(30, 20)));
    EXPECT_EQ(mouseLocation(&view), QPointF(30, 80));
}
