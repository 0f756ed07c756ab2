// Runs the tests of one floor. User data lies in a folder that ends with the run, and a question to
// the user that a test doesn't expect fails it.

#include "KXScriptedDialogs.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#if __has_include(<QApplication>)
#include <QApplication>
using Application = QApplication;
#else
#include <QGuiApplication>
using Application = QGuiApplication;
#endif

int main(int argc, char** argv)
{
    const QTemporaryDir userData;
    for (const char* variable : {"XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"})
        qputenv(variable, userData.path().toUtf8());

    testing::InitGoogleTest(&argc, argv);
    const Application application(argc, argv);
    KXScriptedDialogs::install();
    return RUN_ALL_TESTS();
}
