#include "processes/opening.h"

#include "wait.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

// Stands in for the desktop: a program of the name that opens links and files keeps what it gets.
class Opening : public testing::Test {
protected:
    void SetUp() override
    {
        QFile opener(folder.filePath("xdg-open"));
        ASSERT_TRUE(opener.open(QIODevice::WriteOnly));
        opener.write("#!/bin/sh\necho \"$1\" >> \"${0%/*}/opened\"\n");
        opener.setPermissions(opener.permissions() | QFile::ExeOwner);
        qputenv("PATH", folder.path().toUtf8() + ':' + path);
    }
    void TearDown() override { qputenv("PATH", path); }

    QStringList opened() const
    {
        QFile file(folder.filePath("opened"));
        if (!file.open(QIODevice::ReadOnly))
            return {};
        return QString::fromUtf8(file.readAll()).split('\n', Qt::SkipEmptyParts);
    }

    const QTemporaryDir folder;
    const QByteArray path = qgetenv("PATH");
};

TEST_F(Opening, HandsOnOnlyWhatIsValid)
{
    openLink("");
    openLink("no link");
    openLink("http://a:b:c/");
    openFile("");
    openFile(folder.filePath("missing"));
    selectFile(folder.filePath("missing"));

    openLink("https://example.com/a b?c=$d;e");
    EXPECT_TRUE(processEventsUntil([&] { return opened().size() == 1; }));
    openFile(folder.filePath("xdg-open"));
    EXPECT_TRUE(processEventsUntil([&] { return opened().size() == 2; }));
    selectFile(folder.filePath("xdg-open")); // without a file manager that could select it
    EXPECT_TRUE(processEventsUntil([&] { return opened().size() == 3; }));
    EXPECT_EQ(opened(),
        QStringList({"https://example.com/a%20b?c=$d;e", "file://" + folder.filePath("xdg-open"),
            "file://" + folder.path()}));
}
