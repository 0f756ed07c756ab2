#include "batch/KXBatchOptions.h"

#include "files/KXFileManager.h"
#include "propertylists/KXPropertyList.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(KXBatchOptions, NamesNewFiles)
{
    const struct {
        const char* what;
        KXBatchNamingOptions prefix, base, suffix;
        QString source, expected;
    } cases[] = {
        {"nothing typed", {}, {}, {}, "IMG_7", "IMG_7"},
        {"around the old name", {"Rome "}, {}, {" edited"}, "IMG_7", "Rome IMG_7 edited"},
        {"a new name", {"a"}, {"b"}, {"c"}, "IMG_7", "abc"},
        {"each part counts from its own start", {"#-", 10}, {"x#", 1}, {"#", 0}, "", "12-x32"},
        {"the old name counts nothing", {}, {}, {}, "A#1", "A#1"},
        {"stays in its folder", {"../"}, {"../../b"}, {"/c\n"}, "", "_._.._.._b_c_"},
        {"is never hidden", {}, {"."}, {}, "", "_"},
        {"is never empty", {}, {}, {}, "", "_"},
    };
    for (const auto& [what, prefix, base, suffix, source, expected] : cases) {
        KXBatchOptions options;
        options.prefixNamingOptions = prefix;
        options.baseNameNamingOptions = base;
        options.suffixNamingOptions = suffix;
        EXPECT_EQ(options.properFileNameFromName(source, 2), expected) << what;
    }
}

TEST(KXBatchOptions, LongNamesKeepTheirNumbers)
{
    KXBatchOptions options;
    options.suffixNamingOptions = {"-#"};
    const QString name = options.properFileNameFromName(QString(200, QChar(0xE4)), 41);
    EXPECT_TRUE(name.endsWith("-42"));
    EXPECT_TRUE(KXFileManager::isPlainName(name + " 1000.jpeg"));
}

TEST(KXBatchOptions, PresetsComeBackAsTheyWere)
{
    KXBatchOptions preset;
    preset.name = "For the web";
    preset.saveType = "public.tiff";
    preset.compressionQuality = 0.35;
    preset.tiffCompression = 8;
    preset.colorSpaceType = 2;
    preset.depth = 16;
    preset.sizeToFitType = 3;
    preset.longEdge = 2000;
    preset.shortEdge = 1000;
    preset.dimensions = {640, 480};
    preset.doNotEnlarge = preset.chooseFolder = preset.saveOutputPath = true;
    preset.outputFolderPath = "/pictures/new";
    preset.askForPermission = false;
    preset.prefixNamingOptions = {"#", 7};
    preset.baseNameNamingOptions = {"b"};
    preset.suffixNamingOptions = {"c"};
    preset.imageProcessingSettings = {{"presetAmount", 0.5}, {"presetUUID", "x"}, {"on", true}};

    const QTemporaryDir home;
    const QString folder = home.filePath("presets");
    ASSERT_TRUE(writeBatchPreset(preset, folder));
    const auto presets = batchPresetsInFolder(folder);
    ASSERT_EQ(presets.size(), 1);
    EXPECT_TRUE(presets[0] == preset);

    KXBatchOptions other = preset;
    other.name = "Another name";
    EXPECT_TRUE(other.isEqual(preset));
    other.imageProcessingSettings["presetAmount"] = 0.6;
    EXPECT_FALSE(other.isEqual(preset));
}

TEST(KXBatchOptions, APresetForgetsAFolderThatItShouldNotKeep)
{
    KXBatchOptions preset;
    preset.name = "a";
    preset.chooseFolder = true;
    preset.outputFolderPath = "/pictures/new";
    const QTemporaryDir folder;
    ASSERT_TRUE(writeBatchPreset(preset, folder.path()));
    const KXBatchOptions read = batchPresetsInFolder(folder.path()).value(0);
    EXPECT_EQ(read.outputFolderPath, "");
    EXPECT_FALSE(read.chooseFolder); // else the files would go nowhere
}

TEST(KXBatchOptions, PresetsStayInTheirFolder)
{
    const QTemporaryDir folder;
    for (const QString name : {"../a", "..", "", "a/b\n"}) {
        const QFileInfo file(batchPresetPath(folder.path(), name));
        EXPECT_EQ(QDir::cleanPath(file.path()), folder.path()) << name.toStdString();
        EXPECT_FALSE(file.isHidden()) << name.toStdString();
    }
}

TEST(KXBatchOptions, APresetIsFoundByTheNameThatItWasReadWith)
{
    const QTemporaryDir home;
    const QString folder = home.filePath("presets"), outside = home.filePath("outside.kxbatch");
    QStringList paths{outside};
    for (const QString& name : {QString("web"), QString("prints/large"), QString(240, 'x')})
        paths << folder + '/' + name + ".kxbatch";
    QDir(folder).mkpath("prints");
    for (const QString& path : paths)
        ASSERT_TRUE(KXPropertyList::write(QVariantMap{}, path));

    const auto presets = batchPresetsInFolder(folder);
    ASSERT_EQ(presets.size(), 3);
    for (const KXBatchOptions& preset : presets)
        EXPECT_TRUE(paths.contains(batchPresetPath(folder, preset.name)));
    EXPECT_NE(QDir::cleanPath(batchPresetPath(folder, "../outside")), outside);
}

TEST(KXBatchOptions, ReadsNoEndlessNames)
{
    const QTemporaryDir folder;
    KXBatchOptions preset;
    preset.prefixNamingOptions.stringValue = QString(5000, 'x');
    ASSERT_TRUE(writeBatchPreset(preset, folder.path()));
    const KXBatchOptions read = batchPresetsInFolder(folder.path()).value(0);
    EXPECT_EQ(read.prefixNamingOptions.stringValue, QString(longestNamingText, 'x'));
}

TEST(KXBatchOptions, ForeignValuesAreDefaults)
{
    const QTemporaryDir folder;
    const QVariantMap damaged{{"saveType", "public.exe"}, {"compressionQuality", 7.0},
        {"tiffCompression", "5"}, {"colorSpaceType", -1ll}, {"depth", 12ll}, {"sizeToFitType", 2ll},
        {"longEdge", 1ll << 40}, {"shortEdge", -5ll}, {"dimensions", "{-1, 1e9}"},
        {"outputFolderPath", "../etc"}, {"chooseFolder", true}, {"doNotEnlarge", "yes"},
        {"prefixNamingOptions", QVariantMap{{"counterStartValue", -3ll}}},
        {"imageProcessingSettings", QVariantList{1ll}}};
    ASSERT_TRUE(KXPropertyList::write(damaged, batchPresetPath(folder.path(), "damaged")));
    ASSERT_TRUE(KXPropertyList::write(QVariantList{}, batchPresetPath(folder.path(), "no preset")));

    const auto presets = batchPresetsInFolder(folder.path());
    ASSERT_EQ(presets.size(), 1);
    EXPECT_EQ(presets[0].name, "damaged");
    EXPECT_TRUE(presets[0].isEqual({}));
}
