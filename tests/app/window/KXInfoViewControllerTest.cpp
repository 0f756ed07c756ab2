#include "window/KXInfoViewController.h"

#include "document/KXLyrDocument.h"
#include "loadedPicture.h"
#include "picturefiles/KXImageUtils.h"
#include "processor/KXHDRImageProcessor.h"

#include <QLabel>

TEST(KXInfoViewController, TellsHowThePhotographWasTaken)
{
    const QTemporaryDir folder;
    const QVariantMap camera{
        {"ISOSpeedRatings", QVariantList{200}}, {"FocalLength", 18.5}, {"FNumber", 5.6}};
    const struct {
        const char* what;
        QVariantMap exif;
        QList<double> seconds; // one for each exposure
        QStringList texts;
    } cases[] = {
        {"one photograph", camera, {0.1}, {"ISO 200", "18.5mm", "f/5.6"}},
        {"whole numbers", {{"FNumber", 8.0}, {"FocalLength", 24.0}}, {0.1}, {"24mm", "f/8"}},
        {"no camera", {}, {0}, {"No EXIF Data"}},
        {"three exposures", camera, {0.1, 0.025, 0.4},
            {"ISO 200", "18.5mm", "f/5.6", "EV  -2.0....0.0....+2.0", "3 img"}},
        {"a middle just below zero", {}, {0.1, 0.0249, 0.4},
            {"No EXIF Data", "EV  -2.0....0.0....+2.0"}},
    };
    for (const auto& [what, exif, seconds, texts] : cases) {
        QList<QUrl> urls;
        for (const double time : seconds) {
            const auto image = std::make_shared<KXImage>(
                cv::Mat(60, 90, CV_32FC3, cv::Scalar::all(0.3 + time)), ColorProfile::withCode(1));
            QVariantMap facts = exif;
            if (time > 0)
                facts["ExposureTime"] = time;
            const QString path = folder.filePath(QString("%1.jpg").arg(urls.size()));
            EXPECT_EQ(KXImageUtils::writeImage(image, path, "public.jpeg", {}, {{"{Exif}", facts}}),
                QString());
            urls << QUrl::fromLocalFile(path);
        }
        const auto document = std::make_shared<KXLyrDocument>();
        document->setPhotographs(urls, KXHDRSettings::defaultSettings());
        KXInfoViewController info;
        info.setMainModel(document);
        document->setImageProcessor(loadedPicture<KXHDRImageProcessor>(urls));

        QStringList shown;
        for (const QLabel* label : info.contentView()->findChildren<QLabel*>()) {
            if (label->isVisibleTo(info.contentView()))
                shown << label->text();
        }
        EXPECT_EQ(shown, texts) << what;
    }
}
