#include "effects/KXDCPHelper.h"
#include "files/KXFileManager.h"
#include "layers/KXImageEffectID.h"
#include "layers/KXLayer.h"
#include "picturefiles/Source.h"
#include "tiffBytes.h"

#include <QStandardPaths>
#include <QTemporaryDir>

#include <gtest/gtest.h>

static QString written(const QString& path, const QByteArray& bytes)
{
    EXPECT_TRUE(KXFileManager::createDirectoryAtPath(QFileInfo(path).path()));
    QFile file(path);
    EXPECT_TRUE(file.open(QFile::WriteOnly));
    file.write(bytes);
    return path;
}

static QByteArray contentOf(const QString& path)
{
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

static QStringList namesIn(const QList<QVariantMap>& records)
{
    QStringList names;
    for (const QVariantMap& record : records)
        names.append(record[KXDCPNameKey].toString());
    return names;
}

TEST(KXDCPHelper, CopiesIntoTheUsersFolderOnly)
{
    const QTemporaryDir folder;
    const QString one = written(folder.filePath("one"), "1"),
                  two = written(folder.filePath("two"), "2");
    const struct {
        const char* what;
        QString path, name, expected;
    } cases[] = {
        {"new", one, "Warm.dcp", "Warm.dcp"},
        {"the same again", one, "Warm.dcp", "Warm.dcp"},
        {"another of that name", two, "Warm.dcp", "Warm 2.dcp"},
        {"and again", two, "Warm.dcp", "Warm 2.dcp"},
        {"without extension", one, "Warm", "Warm.dcp"},
        {"out of the folder", two, "../../outside.dcp", "outside.dcp"},
        {"absolute, of Windows", two, "C:\\profiles\\Sun.dcp", "Sun.dcp"},
        {"no name", one, "folder/", ""},
        {"the folder above", one, "..", ""},
        {"missing profile", folder.filePath("three"), "Three.dcp", ""},
    };
    const QString users = KXDCPHelper::userDCPsFolder();
    for (const auto& [what, path, name, expected] : cases) {
        const QString copy = KXDCPHelper::copyDcpAtPath(path, name);
        EXPECT_EQ(copy, expected.isEmpty() ? QString() : users + '/' + expected) << what;
        if (!copy.isEmpty()) {
            EXPECT_EQ(contentOf(copy), contentOf(path)) << what;
        }
    }
    EXPECT_TRUE(namesIn(KXDCPHelper::reloadUserDCPs()).contains("Warm 2"));
}

TEST(KXDCPHelper, FindsTheProfilesOfACamera)
{
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    const auto profileFor = [&](const char* file, const char* camera) {
        written(data + "/color/dcp/" + file, tiffBytes({{50708, tiffText(camera)}}, {}, 0x4352));
    };
    profileFor("a/Standard.dcp", "Maker One");
    profileFor("a/Portrait.dcp", "MAKER ONE");
    profileFor("b/Other.dcp", "Maker One Mark II");
    written(data + "/color/dcp/broken.dcp", "Maker One");
    EXPECT_EQ(KXDCPHelper::systemDCPsFolder(), data + "/color/dcp");
    EXPECT_EQ(namesIn(KXDCPHelper::getSystemDCPsForCameraName("Maker", "One")),
        QStringList({"Portrait", "Standard"}));
    EXPECT_EQ(namesIn(KXDCPHelper::getSystemDCPsForCameraName("Maker", "Maker One Mark II")),
        QStringList({"Other"}));
}

static Source::Ref photographBy(const char* maker, const char* model, bool isRaw)
{
    PictureFile file;
    file.pixels = cv::Mat(30, 40, CV_16UC3, cv::Scalar::all(9999));
    file.profile = isRaw ? nullptr : ColorProfile::working();
    file.info.size = {40, 30};
    file.info.isRaw = file.info.isSceneLight = isRaw;
    file.info.cameraMaker = maker;
    file.info.cameraModel = model;
    return Source::fromFile(file);
}

// Empty where the built-in profile holds.
static QString profileOfNew(const Source::Ref& source)
{
    const auto layer = std::make_shared<KXLayer>();
    layer->setSource(source);
    if (layer->hasVeltrixDefaultDCP())
        return {};
    for (const auto& step : layer->developLayer()->subLayers())
        for (const auto& effect : step->effects())
            if (effect->idForPreset() == KXImageEffectID::developCommon())
                return effect->parameterWithIdentifier("Texture")->path();
    return "no path";
}

TEST(KXDCPHelper, GivesNewPicturesTheProfileOfTheirCamera)
{
    const QTemporaryDir folder;
    const QString profile = written(folder.filePath("mine.dcp"), "profile");
    KXDCPHelper::setAsDefaultDcpInfo({{KXParameterOptionalDataPathKey, profile},
                                         {KXParameterOptionalDataOrigFileNameKey, "mine"}},
        "Maker", "One");
    EXPECT_EQ(profileOfNew(photographBy("Maker", "One", true)), profile);
    EXPECT_EQ(profileOfNew(photographBy("Maker", "Two", true)), QString());
    EXPECT_EQ(profileOfNew(photographBy("Maker", "One", false)), QString());
    QFile::remove(profile);
    EXPECT_EQ(profileOfNew(photographBy("Maker", "One", true)), QString());
}
