#include "tour/KXOnboardTourViewController.h"

#include "../opening/OpeningTest.h"
#include "defaults/KXSharedPropertyList.h"
#include "files/KXFileManager.h"

#include <QTest>
#include <QTextBrowser>

static KXSharedPropertyList settingsFile()
{
    return KXSharedPropertyList(KXFileManager::containerDirectory() + "/settings.plist");
}

static void setTourShown(const QVariant& isShown) // null: there is no word of it
{
    EXPECT_TRUE(settingsFile().merge({{"onboardingAlreadyShown", isShown}, {"other", 1}}));
}

namespace {

class FirstStart : public OpeningTest {
protected:
    FirstStart()
    {
        setTourShown({});
        controller.start({});
        window()->activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(window()));
    }

    QWidget* find(const char* name) const { return window()->findChild<QWidget*>(name); }
};

} // namespace

TEST_F(FirstStart, ShowsTheTourUntilKeysEndIt)
{
    for (const auto& [key, presses] : {std::pair(Qt::Key_Return, 3), {Qt::Key_Escape, 1}}) {
        setTourShown({});
        controller.start({});
        ASSERT_TRUE(processEventsUntil([&] { return find("nextButton")->hasFocus(); }));
        for (int press = 0; press < presses; ++press) {
            ASSERT_EQ(mode(), KXModeOnboarding) << press;
            QTest::keyClick(window()->windowHandle(), key);
        }
        EXPECT_EQ(mode(), KXModeLoad) << key;
        EXPECT_TRUE(processEventsUntil([&] { return !find("skipButton"); }));
        EXPECT_EQ(settingsFile().read().value(),
            (QVariantMap{{"onboardingAlreadyShown", true}, {"other", 1}}));
    }
    controller.start({});
    EXPECT_EQ(mode(), KXModeLoad);
}

TEST_F(FirstStart, LeadsFromPageToPageAndOut)
{
    auto* page = window()->findChild<QTextBrowser*>("page");
    QStringList titles;
    while (mode() == KXModeOnboarding && titles.size() < 9) {
        titles << page->documentTitle();
        const QString text = page->toHtml();
        const qsizetype last = text.lastIndexOf("href=\"") + 6;
        page->anchorClicked(
            page->source().resolved(text.mid(last, text.indexOf('"', last) - last)));
    }
    EXPECT_EQ(titles, QStringList({"Merge", "Refine", "Keep"}));
    EXPECT_EQ(mode(), KXModeLoad);
}

TEST_F(FirstStart, OpensWhatCameMeanwhile)
{
    openFiles({photograph("a.jpg")});
    EXPECT_EQ(mode(), KXModeOnboarding);
    static_cast<QAbstractButton*>(find("skipButton"))->click();
    EXPECT_EQ(mode(), KXModeUnknown); // no start screen in between
    EXPECT_TRUE(isMergeDialogShown());
}
