#include "propertylists/KXPropertyList.h"

#include <gtest/gtest.h>

static QVariantMap reference(int number) { return {{"CF$UID", number}}; }

static QVariantMap object(int classNumber, QVariantMap values)
{
    values["$class"] = reference(classNumber);
    return values;
}

static QVariantMap classNamed(const char* name) { return {{"$classname", name}}; }

// Reads an archive of these objects. The first is number 1 and the root.
static Result<QVariant> unarchived(QVariantList objects)
{
    objects.prepend("$null");
    return KXPropertyList::unarchive(KXPropertyList::toData(QVariantMap{
        {"$archiver", "NSKeyedArchiver"},
        {"$version", 100000},
        {"$top", QVariantMap{{"root", reference(1)}}},
        {"$objects", objects},
    }));
}

TEST(Unarchive, ReadsAnArchivedPreset)
{
    const QByteArray archive = QByteArray::fromBase64(
        "YnBsaXN0MDDUAQIDBAUGHyJZJGFyY2hpdmVyWCRvYmplY3RzVCR0b3BYJHZlcnNpb25fEA9OU0tleWVkQXJj"
        "aGl2ZXKmBwgREhodVSRudWxs0wkKCwwND1YkY2xhc3NXTlMua2V5c1pOUy5vYmplY3RzgAShDoACoRCAA1hD"
        "b250cmFzdNQJExQVFhcYGVVfbmFtZVVfbm9uZVZfdmFsdWWABYACgAAjP+AAAAAAAADRGxxaJGNsYXNzbmFt"
        "ZVxOU0RpY3Rpb25hcnnRGx5bS1hQYXJhbWV0ZXLRICFUcm9vdIABEgABhqAIERskKTJES1FYX2dydHZ4enyF"
        "jpSaoaOlp7CzvsvO2t3i5AAAAAAAAAEBAAAAAAAAACMAAAAAAAAAAAAAAAAAAADp");
    const QVariantMap preset = KXPropertyList::unarchive(archive).value().toMap();
    const auto parameter = preset["Contrast"].value<KXArchivedObject>();
    EXPECT_EQ(parameter.className, "KXParameter");
    EXPECT_EQ(parameter.values,
        QVariantMap({{"_value", 0.5}, {"_name", "Contrast"}, {"_none", QVariant()}}));
}

TEST(Unarchive, MakesPlainValuesPlain)
{
    const QVariantList pair{reference(3), reference(4)};
    const QDateTime date = QDateTime::fromString("2001-01-02T00:00:00.5Z", Qt::ISODate);
    const struct {
        const char* className;
        QVariantMap values;
        QVariant expected;
    } cases[] = {
        {"NSMutableDictionary", {{"NS.keys", pair}, {"NS.objects", pair}},
            QVariantMap{{"a", "a"}, {"5", 5}}},
        {"NSArray", {{"NS.objects", pair}}, QVariantList{"a", 5}},
        {"NSSet", {{"NS.objects", pair}}, QVariantList{"a", 5}},
        {"NSMutableString", {{"NS.string", "text"}}, "text"},
        {"NSMutableData", {{"NS.data", QByteArray("data")}}, QByteArray("data")},
        {"NSDate", {{"NS.time", 86400.5}}, date},
    };
    for (const auto& [className, values, expected] : cases) {
        const auto root = unarchived({object(2, values), classNamed(className), "a", 5});
        EXPECT_EQ(root.value_or(QVariant()), expected) << className;
    }
}

TEST(Unarchive, RefusesDamagedAndHostileArchives)
{
    const QVariantMap array = classNamed("NSArray");
    QVariantList doubling{object(2, {{"NS.objects", QVariantList{reference(3)}}}), array};
    for (int next = 4; next < 100; ++next)
        doubling.append(
            object(2, {{"NS.objects", QVariantList{reference(next), reference(next)}}}));
    doubling.append("end");
    const QVariantList numbers(100'000, 5), uses(100'000, reference(3));

    const struct {
        const char* what;
        QVariantList objects;
    } cases[] = {
        {"holds itself", {object(2, {{"NS.objects", QVariantList{reference(1)}}}), array}},
        {"refers to nothing", {object(2, {{"NS.objects", QVariantList{reference(9)}}}), array}},
        {"has no class", {object(9, {})}},
        {"lacks a value",
            {object(2, {{"NS.keys", QVariantList{reference(3)}}}), classNamed("NSDictionary"),
                "key"}},
        {"lacks its text", {object(2, {}), classNamed("NSMutableString")}},
        {"unfolds without end", doubling},
        {"copies a long list again and again",
            {object(2, {{"NS.objects", uses}}), array, object(2, {{"NS.objects", numbers}})}},
        {"has no root", {}},
    };
    for (const auto& [what, objects] : cases)
        EXPECT_FALSE(unarchived(objects)) << what;
    EXPECT_FALSE(KXPropertyList::unarchive(KXPropertyList::toData(QVariantMap{{"a", 1}})));
    EXPECT_FALSE(KXPropertyList::unarchive("no archive"));
}
