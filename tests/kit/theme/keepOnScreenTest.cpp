#include "theme/theme.h"

#include <QDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QScreen>
#include <QTest>
#include <QVBoxLayout>

#include <gtest/gtest.h>

TEST(KeepOnScreen, EveryButtonOfADialogCanBeReached)
{
    useDarkTheme();
    const QSize screen = QGuiApplication::primaryScreen()->availableSize();
    const struct {
        const char* what;
        int least, wished;
        bool isWhole;
    } cases[] = {
        {"small", 50, 200, true},
        {"larger than the screen", 50, 5000, false},
        {"with more in it than fits", 5000, 5000, false},
    };
    for (const auto& [what, least, wished, isWhole] : cases) {
        QDialog dialog;
        auto* rows = new QVBoxLayout(&dialog);
        auto* text = new QLineEdit;
        text->setMinimumHeight(least);
        auto* button = new QPushButton("OK");
        rows->addWidget(text, 1);
        rows->addWidget(button);
        dialog.resize(300, wished);
        text->setFocus();
        dialog.show();
        EXPECT_EQ(dialog.focusWidget(), text) << what;
        QTest::keyClick(text, Qt::Key_Tab);
        EXPECT_LT(dialog.height(), screen.height()) << what;
        EXPECT_EQ(dialog.height() == wished, isWhole) << what;
        EXPECT_FALSE(button->visibleRegion().isEmpty()) << what;
    }
}
