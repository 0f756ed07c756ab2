#include "animation/KXAnimation.h"

#include "time/KXTestClock.h"

#include <gtest/gtest.h>

namespace {

struct KXAnimationTest : testing::Test {
    KXTestClock clock;
    std::vector<double> steps;
    std::vector<bool> completions;
    std::optional<KXAnimation> animation{std::in_place};

    void start(double seconds)
    {
        animation->start(
            seconds, [this](double progress) { steps.push_back(progress); },
            [this](bool finished) { completions.push_back(finished); });
    }
};

} // namespace

TEST_F(KXAnimationTest, MovesUpToOne)
{
    start(0.3);
    clock.advance(0.15);
    EXPECT_NEAR(steps.back(), 0.5, 0.1);
    EXPECT_TRUE(animation->isRunning());

    clock.advance(0.2);
    EXPECT_FALSE(animation->isRunning());
    EXPECT_TRUE(std::is_sorted(steps.begin(), steps.end()));
    EXPECT_EQ(std::count(steps.begin(), steps.end(), 1.0), 1);
    EXPECT_EQ(completions, std::vector{true});
}

TEST_F(KXAnimationTest, AnswersOnceAndLater)
{
    using Answers = std::vector<bool>;
    const struct {
        const char* what;
        double seconds;
        std::function<void()> then;
        Answers expected;
    } cases[] = {
        {"without length", 0, [] {}, {true}},
        {"stopped twice", 1, [this] { animation->stop(), animation->stop(); }, {false}},
        {"started anew", 1, [this] { start(0); }, {false, true}},
        {"gone", 1, [this] { animation.reset(); }, {false}},
    };
    for (const auto& [what, seconds, then, expected] : cases) {
        completions.clear();
        animation.emplace();
        start(seconds);
        then();
        EXPECT_EQ(completions, Answers()) << what;
        clock.advance(2);
        EXPECT_EQ(completions, expected) << what;
    }
}

TEST_F(KXAnimationTest, MayBeStartedAnewOrEndedByItsStep)
{
    int runs = 0;
    std::function<void(double)> step = [&](double progress) {
        if (progress == 1 && ++runs < 3)
            animation->start(0.1, step);
        else if (runs == 3)
            animation.reset();
    };
    animation->start(0.1, step);
    clock.advance(1);
    EXPECT_EQ(runs, 3);
    EXPECT_FALSE(animation);
}
