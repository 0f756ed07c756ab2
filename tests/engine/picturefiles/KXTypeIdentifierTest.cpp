#include "picturefiles/KXTypeIdentifier.h"

#include "resources/KXBundle.h"

TEST(KXTypeIdentifier, TellsTypesAndExtensions)
{
    const struct {
        const char *extension, *identifier, *preferred, *name;
        bool isRaw;
    } cases[] = {
        {"JPEG", "public.jpeg", "jpg", "JPEG", false},
        {"tif", "public.tiff", "tiff", "TIFF", false},
        {"psd", "com.adobe.photoshop-image", "psd", "Photoshop", false},
        {"NEF", "public.nef.raw-image", "nef", "NEF", true},
        {"lyh", "com.lyrafen.lyh", "lyh", "Lyrafen", false},
        {"txt", "public.data", "", "", false},
        {"", "public.data", "", "", false},
    };
    for (const auto& [extension, identifier, preferred, name, isRaw] : cases) {
        EXPECT_EQ(KXTypeIdentifier::forExtension(extension), identifier);
        const QString inCapitals = QString(identifier).toUpper();
        EXPECT_TRUE(KXTypeIdentifier::isEqual(identifier, inCapitals));
        EXPECT_EQ(KXTypeIdentifier::preferredExtension(inCapitals), preferred);
        EXPECT_EQ(KXTypeIdentifier::readableName(inCapitals), name);
        EXPECT_EQ(KXTypeIdentifier::isRaw(inCapitals), isRaw) << identifier;
    }
}

TEST(KXTypeIdentifier, KnowsEveryPictureThatOpens)
{
    QStringList extensions;
    for (const QVariant& type : appBundle().infoDictionary()["CFBundleDocumentTypes"].toList()) {
        if (type.toMap()["CFBundleTypeName"] == "ImageType")
            extensions += type.toMap()["CFBundleTypeExtensions"].toStringList();
    }
    EXPECT_TRUE(extensions.contains("jpg"));
    for (const QString& extension : extensions) {
        EXPECT_NE(KXTypeIdentifier::forExtension(extension), "public.data")
            << extension.toStdString();
    }
}
