#include "looks/KXDCPHelper.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(KXDCPHelper, CopiesIntoTheFolderOfTheUserOnly)
{
    const QTemporaryDir folder;
    const auto profile = [&](const QByteArray& contents) {
        const QString path = folder.filePath(contents);
        QFile file(path);
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(contents) > 0);
        return path;
    };
    const struct {
        const char* what;
        QByteArray contents;
        QString name, expected;
    } cases[] = {
        {"new", "film", "Film.dcp", "Film.dcp"},
        {"the same again", "film", "Film.dcp", "Film.dcp"},
        {"another one of that name", "other", "Film.dcp", "Film 2.dcp"},
        {"leads out", "evil", "../../evil.dcp", "evil.dcp"},
        {"absolute, of Windows", "evil", "C:\\profiles\\Sun.dcp", "Sun.dcp"},
        {"no name", "evil", "..", ""},
    };
    for (const auto& [what, contents, name, expected] : cases) {
        const QString copy = KXDCPHelper::copyDcpAtPath(profile(contents), name);
        EXPECT_EQ(copy, expected.isEmpty() ? "" : KXDCPHelper::userDCPsFolder() + '/' + expected)
            << what;
    }
    EXPECT_EQ(KXDCPHelper::copyDcpAtPath(folder.filePath("missing"), "Film.dcp"), "");
}
