#include "animation/KXBasicAnimation.h"

#include "time/KXTestClock.h"

#include <QPointF>

#include <gtest/gtest.h>

TEST(KXBasicAnimation, TakesAValueFromHereToThere)
{
    KXTestClock clock;
    QStringList events;
    QPointF position;
    const auto animation = KXBasicAnimation::animationWithKeyPath(
        "position", [&](bool finished) { events << (finished ? "finished" : "removed"); },
        [&] {
            events << "started";
            position = {10, 0};
        });
    animation->fromValue = QPointF(0, 100);
    animation->toValue = QPointF(10, 0);
    animation->duration = 1;

    animation->run([&](const QVariant& value) { position = value.toPointF(); });
    EXPECT_EQ(position, QPointF(0, 100)) << "the end value must not flash up";
    clock.advance(0.5);
    EXPECT_NEAR(position.x(), 5, 0.3);
    EXPECT_NEAR(position.y(), 50, 3);
    clock.advance(1);
    EXPECT_EQ(position, QPointF(10, 0));
    EXPECT_EQ(events, QStringList({"started", "finished"}));
}

TEST(KXBasicAnimation, TellsThatItWasRemovedBeforeItsEnd)
{
    KXTestClock clock;
    std::vector<bool> completions;
    auto animation = KXBasicAnimation::animationWithKeyPath(
        "opacity", [&](bool finished) { completions.push_back(finished); }, {});
    animation->fromValue = 1.0;
    animation->toValue = 0.0;
    animation->run([](const QVariant&) {});
    clock.advance(0.1);
    animation.reset();
    clock.advance(1);
    EXPECT_EQ(completions, std::vector{false});
}
