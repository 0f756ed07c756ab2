#include "KXScriptedDialogs.h"
#include "about/KXAboutWindow.h"
#include "about/KXEmailCollectorWindow.h"
#include "wait.h"

#include <QLineEdit>
#include <QPointer>
#include <QPushButton>

TEST(KXAboutWindow, SortsNamesOfAnyTextFile)
{
    for (const char* text :
        {"beta\r\nAlpha\r\ngamma\r\n", "beta\nAlpha\n\ngamma", "beta\rAlpha\rgamma"})
        EXPECT_EQ(KXAboutWindow::namesIn(text), QStringList({"Alpha", "beta", "gamma"}));
}

// There is no link, so the service refuses at once, but in a later turn.
TEST(KXEmailCollectorWindow, TellsWhatIsWrong)
{
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    const struct {
        const char *name, *email, *message;
    } cases[] = {
        {"", "", "We think there is an error in the name field."},
        {" ", "ann@example", "We think your email format is incorrect. Please double check it."},
        {" ", " ann@example.org\n", "The email was not send. Please try again."},
    };
    const QPointer window = new KXEmailCollectorWindow;
    window->showInWindow(nullptr);
    for (const auto& [name, email, message] : cases) {
        dialogs.alerts.clear();
        dialogs.alertAnswers = {{}};
        window->nameTextField->setText(name);
        window->emailTextField->setText(email);
        window->getPresetsButton->click();
        ASSERT_TRUE(processEventsUntil([&] { return !dialogs.alerts.empty(); })) << message;
        EXPECT_EQ(dialogs.alerts.front().messageText, message);
        EXPECT_TRUE(window->nameTextField->isEnabled());
    }

    window->getPresetsButton->click();
    window->close();
    EXPECT_TRUE(processEventsUntil([&] { return !window; }));
    QCoreApplication::processEvents(); // nobody wants the answer any more
}
