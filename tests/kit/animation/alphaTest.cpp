#include "animation/alpha.h"

#include "time/KXDelayedCall.h"
#include "time/KXTestClock.h"

#include <QWidget>

#include <gtest/gtest.h>

TEST(Alpha, ChangesAtOnceOrOverTime)
{
    KXTestClock clock;
    QWidget view;
    EXPECT_EQ(alphaOf(&view), 1);
    setAlpha(&view, 0.25);
    EXPECT_EQ(alphaOf(&view), 0.25);

    std::vector<bool> completions;
    const auto completion = [&](bool finished) { completions.push_back(finished); };
    fadeTo(&view, 1, 0.5, completion);
    clock.advance(0.25);
    EXPECT_NEAR(alphaOf(&view), 0.625, 0.05);
    clock.advance(0.5);
    EXPECT_EQ(alphaOf(&view), 1);
    EXPECT_EQ(view.graphicsEffect(), nullptr) << "an opaque view must not pay for it";
    EXPECT_EQ(completions, std::vector{true});
}

TEST(Alpha, AFadeThatIsOvertakenAnswersFalse)
{
    const struct {
        const char* what;
        std::function<void(QWidget*)> overtake;
        double alpha; // in the end
    } cases[] = {
        {"another fade", [](QWidget* view) { fadeTo(view, 0.5, 0.1); }, 0.5},
        {"a set alpha", [](QWidget* view) { setAlpha(view, 1); }, 1},
        {"the end of the view", [](QWidget* view) { delete view; }, -1},
    };
    for (const auto& [what, overtake, alpha] : cases) {
        for (const bool isAtEnd : {false, true}) { // after the last step, before the answer
            KXTestClock clock;
            QPointer<QWidget> view = new QWidget;
            std::vector<bool> completions;
            fadeTo(
                view, 0, isAtEnd ? 0 : 1, [&](bool finished) { completions.push_back(finished); });
            if (isAtEnd)
                callLater(0, [&] { overtake(view); });
            clock.advance(0.5);
            if (!isAtEnd)
                overtake(view);
            clock.advance(2);
            EXPECT_EQ(completions, std::vector{false}) << what << ' ' << isAtEnd;
            EXPECT_NEAR(view ? alphaOf(view) : -1, alpha, 1e-6) << what << ' ' << isAtEnd;
            delete view;
        }
    }
}
