#include "views/KXAutohideView.h"

#include "animation/alpha.h"
#include "time/KXTestClock.h"

#include <QHBoxLayout>

#include <gtest/gtest.h>

TEST(KXAutohideView, FadesWhereItWouldBeCutOff)
{
    KXTestClock clock;
    KXAutohideView view;
    auto* columns = new QHBoxLayout(&view);
    columns->setContentsMargins({});
    auto* control = new QWidget;
    control->setFixedWidth(80);
    columns->addWidget(control);
    columns->setSizeConstraint(QLayout::SetNoConstraint);
    view.setAttribute(Qt::WA_DontShowOnScreen);
    view.show();
    const struct {
        double widthToHide;
        int width;
        double alpha;
    } cases[] = {{100, 80, 1}, {100, 78, 1 / 3.0}, {100, 60, 0}, {100, 90, 1}, {50, 60, 1}};
    for (const auto& [widthToHide, width, alpha] : cases) {
        view.setWidthToHide(widthToHide);
        view.resize(width, 20);
        clock.advance(1);
        EXPECT_NEAR(alphaOf(&view), alpha, 0.01) << widthToHide << ' ' << width;
        EXPECT_EQ(view.isEnabled(), alpha > 0) << "what can't be seen takes no clicks";
    }
}

TEST(KXAutohideView, LosesTheInnerGroupFirst)
{
    KXTestClock clock;
    QWidget bar;
    QHBoxLayout* row = new QHBoxLayout(&bar);
    row->setContentsMargins({});
    row->setSpacing(0);
    QList<QWidget*> controls;
    for (int i = 0; i < 3; ++i) {
        row = addAutohideGroup(row);
        controls << new QWidget;
        controls.back()->setFixedWidth(80);
        row->addWidget(controls.back());
    }
    bar.setAttribute(Qt::WA_DontShowOnScreen);
    bar.show();
    for (const auto& [width, shown] : {std::pair(240, 3), {230, 2}, {100, 1}, {60, 0}, {160, 2}}) {
        bar.resize(width, 20);
        QCoreApplication::processEvents();
        clock.advance(1);
        EXPECT_EQ(std::ranges::count_if(controls, &QWidget::isEnabled), shown) << width;
    }
}
