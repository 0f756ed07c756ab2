#include "KXScriptedDialogs.h"
#include "text/KXPercentFormatter.h"
#include "text/KXUnsignedIntegerFormatter.h"

#include <QLineEdit>
#include <QTest>

#include <gtest/gtest.h>

TEST(KXUnsignedIntegerFormatter, ReadsSizes)
{
    const struct {
        const char* text;
        qint64 minValue, maximumValue, expected; // expected below 0: refused
    } cases[] = {
        {"1920", 0, 0, 1920},
        {"3000000000", 0, 0, 2147483647},
        {"99999999999999999999", 0, 0, 2147483647},
        {"9000", 0, 8000, 8000},
        {"12.7", 0, 8000, 12},
        {"0", 1, 0, 1},
        {"0.4", 1, 0, 1},
        {"-3", 0, 0, 0},
        {"-3", -5, 0, -1},
        {"-3.5", 0, 0, -1},
        {"", 0, 0, 800},
        {"abc", 0, 0, -1},
        {"inf", 0, 0, -1},
    };
    for (const auto& [text, minValue, maximumValue, expected] : cases) {
        KXUnsignedIntegerFormatter formatter;
        formatter.minValue = minValue;
        formatter.maximumValue = maximumValue;
        formatter.defaultValue = 800;
        EXPECT_EQ(formatter.valueForText(text).value_or(-1), expected) << text;
    }
}

TEST(KXUnsignedIntegerFormatter, ChecksWhatIsTyped)
{
    KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
    KXUnsignedIntegerFormatter formatter;
    formatter.minValue = 50;
    formatter.maximumValue = 8000;
    formatter.maxLength = 5;
    formatter.excludeZero = true;
    const struct {
        const char *typed, *shown, *taken;
        int beeps;
    } cases[] = {
        {"12a", "12", "50", 1},
        {"0640", "640", "640", 0},
        {"123456", "12345", "8000", 0},
    };
    for (const auto& [typed, shown, taken, beeps] : cases) {
        QLineEdit field;
        field.setValidator(&formatter);
        dialogs.beeps = 0;
        QTest::keyClicks(&field, typed);
        EXPECT_EQ(field.text(), shown);
        EXPECT_EQ(dialogs.beeps, beeps) << typed;
        QTest::keyClick(&field, Qt::Key_Return);
        EXPECT_EQ(field.text(), taken);
    }
}

TEST(KXPercentFormatter, AddsTheSign)
{
    const KXPercentFormatter formatter(1, 100);
    EXPECT_EQ(formatter.valueForText("35%"), 35);
    for (const char* typed : {"35", "35%", "35 %"}) {
        QLineEdit field;
        field.setValidator(&formatter);
        QTest::keyClicks(&field, typed);
        QTest::keyClick(&field, Qt::Key_Return);
        EXPECT_EQ(field.text(), "35%") << typed;
    }
}
