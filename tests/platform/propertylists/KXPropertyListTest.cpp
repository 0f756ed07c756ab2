#include "propertylists/KXPropertyList.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <limits>

static const QVariantMap everyType{
    {"low", std::numeric_limits<qlonglong>::min()},
    {"high", std::numeric_limits<qulonglong>::max()},
    {"half", 0.5},
    {"on", true},
    {"date", QDateTime::fromString("4001-01-01T00:00Z", Qt::ISODate)},
    {"data", QByteArray("\0\1", 2)},
    {"texts", QVariantList{"grün 😀", "<&>", ""}},
};

// The same list, written by another program.
static const QByteArray everyTypeInBinary = QByteArray::fromBase64(
    "YnBsaXN0MDDXAQIDBAUGBwgJCgsMDQ5UZGF0YVRkYXRlVGhhbGZUaGlnaFNsb3dSb25VdGV4dHNCAAEzQi1j"
    "w38AAAAjP+AAAAAAAAAUAAAAAAAAAAD//////////xOAAAAAAAAAAAmjDxARZwBnAHIA/ABuACDYPd4AUzwm"
    "PlAIFxwhJisvMjg7RE1eZ2hse38AAAAAAAABAQAAAAAAAAASAAAAAAAAAAAAAAAAAAAAgA==");

// A binary list of fewer than 256 objects, whose references take one byte; the first is the root.
static QByteArray binaryList(const QByteArrayList& objects)
{
    QByteArray list = "bplist00", offsets;
    for (const QByteArray& object : objects) {
        offsets += char(list.size() >> 8);
        offsets += char(list.size());
        list += object;
    }
    const qsizetype end = list.size();
    list += offsets + QByteArray(6, 0) + '\2' + '\1';
    list += QByteArray(7, 0) + char(objects.size()) + QByteArray(8, 0);
    return list + QByteArray(6, 0) + char(end >> 8) + char(end);
}

static QByteArray xmlList(const QByteArray& value)
{
    return "<?xml version=\"1.0\"?><plist version=\"1.0\">" + value + "</plist>";
}

TEST(KXPropertyList, KeepsEveryType)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("list.plist");
    ASSERT_TRUE(KXPropertyList::write(everyType, path));
    EXPECT_EQ(KXPropertyList::read(path).value(), QVariant(everyType));
    EXPECT_EQ(KXPropertyList::fromData(everyTypeInBinary).value(), QVariant(everyType));

    const QVariantMap list = KXPropertyList::read(path)->toMap();
    EXPECT_EQ(list["low"].typeId(), QMetaType::LongLong);
    EXPECT_EQ(list["date"].toDateTime().timeSpec(), Qt::UTC);
}

TEST(KXPropertyList, ReadsWhatOthersWrite)
{
    const struct {
        const char* xml;
        QVariant expected;
    } cases[] = {
        {"<!-- size --><integer> 7 </integer>", 7LL},
        {"<data>\n\tAA\n\tEC\n</data>", QByteArray("\0\1\2", 3)},
        {"<real>-infinity</real>", -std::numeric_limits<double>::infinity()},
        {"<string> a&#65;<![CDATA[<b>]]> </string>", " aA<b> "},
        {"<dict/>", QVariantMap()},
        {"<true></true>", true},
    };
    for (const auto& [xml, expected] : cases)
        EXPECT_EQ(KXPropertyList::fromData(xmlList(xml)).value_or(QVariant()), expected) << xml;
}

TEST(KXPropertyList, RefusesDamagedLists)
{
    const QByteArray xml = KXPropertyList::toData(everyType).trimmed();
    for (const QByteArray& list : {xml, everyTypeInBinary}) {
        for (qsizetype length = 0; length < list.size(); ++length)
            EXPECT_FALSE(KXPropertyList::fromData(list.left(length))) << length;
    }
    for (const char* value : {"", "<integer>x</integer>", "<real>1,5</real>", "<date>today</date>",
             "<data>?</data>", "<null/>", "<dict><key>a</key></dict>", "<dict><true/></dict>",
             "<array>&bomb;</array>", "<string><true/></string>"})
        EXPECT_FALSE(KXPropertyList::fromData(xmlList(value))) << value;
    EXPECT_FALSE(KXPropertyList::fromData("\x89PNG\r\n\x1a\n"));
    for (const char* path : {"/absent.plist", "/dev/zero"}) // the latter never ends
        EXPECT_FALSE(KXPropertyList::read(path)) << path;
}

TEST(KXPropertyList, SurvivesHostileLists)
{
    QByteArrayList doubling; // each array holds the next one twice
    for (char next = 1; next < 100; ++next)
        doubling.append(QByteArray("\xA2") + next + next);
    doubling.append("\x09");

    const struct {
        const char* what;
        QByteArray list;
    } cases[] = {
        {"holds itself", binaryList({QByteArray("\xA1\0", 2)})},
        {"holds its parent", binaryList({"\xA1\1", QByteArray("\xD1\2\0", 3), "\x51k"})},
        {"unfolds without end", binaryList(doubling)},
        {"announces too much", binaryList({"\xAF\x13\x7F\xFF\xFF\xFF\xFF\xFF\xFF\xFF\1", "\x09"})},
        {"is too deep", xmlList(QByteArray("<array>").repeated(1'000'000))},
    };
    EXPECT_TRUE(KXPropertyList::fromData(binaryList({"\xA2\1\1", "\x09"}))); // sharing is fine
    for (const auto& [what, list] : cases)
        EXPECT_FALSE(KXPropertyList::fromData(list)) << what;
}

TEST(KXPropertyList, WritesNoIncompleteList)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("list.plist");
    ASSERT_TRUE(KXPropertyList::write("present", path));
    const QVariant unknown = QVariant::fromValue(KXArchivedObject());
    for (const QVariant& value : {QVariant(), unknown, QVariant(QDateTime())}) {
        EXPECT_FALSE(KXPropertyList::write(QVariantMap{{"a", 1}, {"b", value}}, path));
        EXPECT_TRUE(KXPropertyList::toData(QVariantList{value, 1}).isEmpty());
    }
    EXPECT_EQ(KXPropertyList::read(path).value(), "present");
    EXPECT_FALSE(KXPropertyList::write("text", folder.filePath("absent/list.plist")));
}

TEST(KXPropertyList, SavesTextsWithoutWhatXmlCannotHold)
{
    const QString name = QString("a\x02\tb") + QChar(0xD83D);
    const QVariantMap list
        = KXPropertyList::fromData(KXPropertyList::toData(QVariantMap{{name, name}}))->toMap();
    const QString kept = list.firstKey(); // half a sign becomes a question mark or nothing
    EXPECT_TRUE(kept.startsWith("a\tb"));
    EXPECT_EQ(list[kept], kept);
}
