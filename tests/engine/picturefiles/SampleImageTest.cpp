#include "picturefiles/KXImageUtils.h"

#include "resources/KXBundle.h"

#include <QDir>

TEST(SampleImage, HasThreeExposuresTwoStopsApartFromDarkToBright)
{
    const QDir folder(resourcesBundle().pathForResource("Sample Image"));
    QList<int> biases, stops;
    for (const QFileInfo& file : folder.entryInfoList(QDir::Files, QDir::Name)) {
        const QVariantMap exif = KXImageUtils::exifDataForImageAtPath(file.filePath());
        biases.append(qRound(exif["ExposureBiasValue"].toDouble()));
        stops.append(qRound(std::log2(exif["ExposureTime"].toDouble() * 15)));
        EXPECT_EQ(KXImageUtils::sizeForImageWithPath(file.filePath()), QSizeF(2400, 1600));
    }
    EXPECT_EQ(biases, QList<int>({-2, 0, 2}));
    EXPECT_EQ(stops, QList<int>({-2, 0, 2}));
}
