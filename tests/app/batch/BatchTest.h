#pragma once

#include "../opening/OpeningTest.h"

#include "files/urls.h"

#include <exiv2/exiv2.hpp>

// Makes exposures as a camera writes them.
class BatchTest : public OpeningTest {
protected:
    // So many seconds after the beginning of the shoot.
    QUrl exposure(const QString& name, double stops, int seconds, QSize size = {300, 200})
    {
        const QString path = photograph(name, stops, size);
        const auto pixels = KXImageUtils::thumbCGImageWithPath(path, 10000);
        const QDateTime time = QDateTime({2026, 6, 1}, {12, 0}).addSecs(seconds);
        const QVariantMap exif{{"DateTimeOriginal", time.toString("yyyy:MM:dd HH:mm:ss")},
            {"ExposureTime", std::exp2(stops) / 100}, {"ISOSpeedRatings", 100}, {"FNumber", 8.0}};
        EXPECT_EQ(KXImageUtils::writeImage(pixels, path, "public.jpeg", {{"Quality", 0.95}},
                      KXImageUtils::metadataWithPath(path, {{"{Exif}", exif}})),
            QString());
        return urlOfPath(path);
    }
    QList<QUrl> bracket(const QString& name, int seconds)
    {
        QList<QUrl> urls;
        for (int i = 0; i < 3; ++i)
            urls << exposure(name + QString::number(i + 1) + ".jpg", 2 * i - 2, seconds + i);
        return urls;
    }
    static void writtenByCamera(const QUrl& url) // not by this program
    {
        const auto file = Exiv2::ImageFactory::open(url.toLocalFile().toStdString());
        file->readMetadata();
        file->exifData()["Exif.Image.Software"] = "Firmware 1.2";
        file->writeMetadata();
    }
    QUrl damaged(const QString& name)
    {
        QFile file(photograph(name));
        EXPECT_TRUE(file.resize(file.size() / 2));
        return urlOfPath(file.fileName());
    }

    static QStringList namesOf(const QList<QUrl>& urls)
    {
        QStringList names;
        for (const QUrl& url : urls)
            names << url.fileName();
        return names;
    }
};
