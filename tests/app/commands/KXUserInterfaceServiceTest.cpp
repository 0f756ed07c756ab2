#include "commands/KXUserInterfaceService.h"

#include "propertylists/KXPropertyList.h"
#include "resources/KXBundle.h"
#include "tables/KXMode.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

static KXUserInterfaceService& service() { return KXUserInterfaceService::sharedInstance(); }

TEST(KXUserInterfaceService, NamesEveryCommand)
{
    for (qint64 number = 100; number <= 249; ++number) {
        const QString identifier = service().identifierForMark(KXUIMark(number));
        EXPECT_EQ(identifier.startsWith("KXUIId"), number != 203) << number;
        EXPECT_EQ(service().markForIdentifier(identifier), number != 203 ? number : -1);
    }
    EXPECT_EQ(service().identifierForMark(KXUIIdNotFound), "KXUIIdNotFound");
    EXPECT_EQ(service().markForIdentifier("KXUIIdFly"), KXUIIdNotFound);
    EXPECT_EQ(service().markForIdentifier({}), KXUIIdNotFound);

    EXPECT_EQ(service().uiidPresent(KXUIIdSelectClone), "Select Clone");
    EXPECT_EQ(service().uiidPresent(KXUIIdCreateHDR), "Create HDR");
    EXPECT_TRUE(service().uiidPresent(KXUIMark(203)).isNull());
    EXPECT_EQ(service().modePresent(KXModeBrush), "Brush");
    EXPECT_TRUE(service().modePresent(8).isNull());
}

TEST(KXUserInterfaceService, KnowsTheKeys)
{
    using enum KXUnicodeValues::Mask;
    const struct {
        char16_t character;
        quint64 mask;
        KXUIMark mark;
    } cases[] = {
        {3, 0, KXUIIdEnterReaction},
        {13, 0, KXUIIdEnterReaction},
        {27, 0, KXUIIdEscReaction},
        {127, 0, KXUIIdBackspaceReaction},
        {127, Control, KXUIIdMaskClear},
        {'b', 0, KXUIIdSelectBrush},
        {'b', Control, KXUIIdBatch},
        {'b', Shift, KXUIIdNotFound},
        {'b', Alt, KXUIIdNotFound},
        {'z', Control, KXUIIdUndo},
        {'z', Control | Shift, KXUIIdRedo},
        {'z', Shift, KXUIIdNotFound},
        {'=', Control, KXUIIdZoomIn},
        {'+', Control, KXUIIdZoomIn},
        {'[', 0, KXUIIdBrushSizeDec},
        {'{', Shift, KXUIIdBrushSoftDec},
    };
    for (const auto& [character, mask, mark] : cases)
        EXPECT_EQ(service().markForUnicodeValues({character, mask}), mark)
            << uint(character) << ' ' << mask;
}

TEST(KXUserInterfaceService, FindsTheCommandOfAnElement)
{
    const struct MenuItem {
        QString kxIdentifier, identifier;
    } item{"KXUIIdUndo", "other"}, unnamed{};
    const struct Button {
        QString identifier;
    } button{"KXUIIdRedo"};
    EXPECT_EQ(markForUserInterfaceElement(&item), KXUIIdUndo);
    EXPECT_EQ(markForUserInterfaceElement(&unnamed), KXUIIdNotFound);
    EXPECT_EQ(markForUserInterfaceElement(&button), KXUIIdRedo);
    EXPECT_EQ(markForUserInterfaceElement<Button>(nullptr), KXUIIdNotFound);
}

// A Documents folder of its own. The rules that the program came with are back at its end.
class ImportedRules : public testing::Test {
protected:
    ImportedRules()
    {
        QFile places(qEnvironmentVariable("XDG_CONFIG_HOME") + "/user-dirs.dirs");
        EXPECT_TRUE(places.open(QIODevice::WriteOnly));
        places.write("XDG_DOCUMENTS_DIR=\"" + m_documents.path().toUtf8() + "\"\n");
    }
    ~ImportedRules() override { importList(appBundle().dictionaryFromPlistNamed("kxuiZq5")); }

    void importList(const QVariant& rules)
    {
        EXPECT_TRUE(KXPropertyList::write(rules, path("zq5import.plist")));
        service().importRules();
    }

    QString path(const QString& name) const { return m_documents.filePath(name); }

private:
    QTemporaryDir m_documents;
};

TEST_F(ImportedRules, DecideHowACommandBehaves)
{
    const auto rule = [](const QString& key, const QVariant& value) {
        return QVariantMap{{key, value}};
    };
    const struct {
        const char* what;
        QVariant rule;
        bool hidden, enabled, changesMode;
    } cases[] = {
        {"no keys", QVariantMap(), false, true, false},
        {"hidden is disabled", QVariantMap{{"1.hidden", true}, {"2.disable", false}}, true, false,
            false},
        {"disabled", rule("2.disable", true), false, false, false},
        {"leaves the mode", rule("3.changeMode", true), false, true, true},
        {"a number", rule("2.disable", 1), false, false, false},
        {"a text", rule("2.disable", "YES"), false, false, false},
        {"a text that says no", rule("2.disable", "NO"), false, true, false},
        {"a list for an answer", rule("2.disable", QVariantList{true}), false, true, false},
        {"a text for a rule", "2.disable", false, true, false},
    };
    for (const auto& [what, rules, hidden, enabled, changesMode] : cases) {
        importList(
            QVariantMap{{"KXUIIdUndo", QVariantMap{{"KXModeHand", rules}}}, {"KXUIIdRedo", 5}});
        EXPECT_EQ(service().hidden(KXUIIdUndo, KXModeHand), hidden) << what;
        EXPECT_EQ(service().enabled(KXUIIdUndo, KXModeHand), enabled) << what;
        EXPECT_EQ(service().changedMode(KXUIIdUndo, KXModeHand), changesMode) << what;

        EXPECT_TRUE(service().enabled(KXUIIdUndo, KXModeCrop)) << "another mode";
        EXPECT_TRUE(service().enabled(KXUIIdUndo, 8)) << "a number without a mode";
        EXPECT_TRUE(service().enabled(KXUIIdRedo, KXModeHand)) << "a number for a command's rules";
        EXPECT_FALSE(service().enabled(KXUIIdNotFound, KXModeHand));
        EXPECT_FALSE(service().hidden(KXUIIdNotFound, KXModeHand));
        const auto ofKey
            = service().behaviorForUnicodeValues({'z', KXUnicodeValues::Control}, KXModeHand);
        EXPECT_EQ(ofKey->enable, enabled) << what;
    }
}

TEST_F(ImportedRules, AreKeptWhenAFileHoldsNone)
{
    importList(
        QVariantMap{{"KXUIIdUndo", QVariantMap{{"KXModeHand", QVariantMap{{"2.disable", true}}}}}});
    EXPECT_TRUE(service().exportImportMessage().endsWith("-> SUCCESS"));
    EXPECT_TRUE(QFile::exists(path("kxuiZq5.plist")));

    importList(QVariantList{1, 2});
    EXPECT_TRUE(service().exportImportMessage().endsWith("-> ERROR"));
    EXPECT_FALSE(service().enabled(KXUIIdUndo, KXModeHand)) << "a list is no set of rules";

    QFile::remove(path("zq5import.plist"));
    service().importRules();
    EXPECT_TRUE(service().exportImportMessage().endsWith("-> ERROR"));
    EXPECT_FALSE(service().enabled(KXUIIdUndo, KXModeHand)) << "nor is no file";
}

TEST_F(ImportedRules, AreExportedWithTheNamesTheyUse)
{
    const QVariantMap rules{{"KXUIIdUndo", QVariantMap()}};
    importList(rules);
    service().exportRules();
    EXPECT_EQ(
        service().exportImportMessage(), "export to " + path("zq5export.plist") + " -> SUCCESS");

    const auto lists = KXPropertyList::read(path("zq5export.plist"));
    ASSERT_TRUE(lists);
    EXPECT_EQ(lists->toMap()["ruleList"], rules);
    EXPECT_EQ(lists->toMap()["modeList"].toMap()["KXModeSunLightRays"], 1009);
    EXPECT_EQ(lists->toMap()["uiidList"].toMap()["KXUIIdNotFound"], -1);
}
