// What the start screen alone needs after a day's work: sets of three exposures of 12 megapixels,
// each merged, edited and closed. Takes the number of sets, else 20. Needs a display.

#include "PaintedPictures.h"
#include "dialogs/KXWidgetDialogs.h"
#include "megabytesInUse.h"
#include "opening/KXLyrDocumentController.h"
#include "picturefiles/KXImageUtils.h"
#include "pictures/KXImage.h"
#include "scenes.h"
#include "theme/theme.h"
#include "window/KXWindowController.h"

#include <QAbstractButton>
#include <QApplication>
#include <QFile>
#include <QTemporaryDir>

#include <cstdio>

static constexpr int longerSide = 4243;

static QStringList makeExposures(const QString& folder)
{
    QStringList paths;
    for (const QString& large : bracketPictures(3, false)) {
        paths << folder + QString("/%1.jpg").arg(paths.size());
        KXImageUtils::writeImage(KXImageUtils::thumbCGImageWithPath(large, longerSide),
            paths.back(), "public.jpeg", {{"Quality", 0.93}}, {});
    }
    return paths;
}

// The program takes them for others.
static QStringList underNewNames(const QStringList& paths, int set)
{
    QStringList names;
    for (const QString& path : paths) {
        names << QString(path).replace(".jpg", QString("-%1.jpg").arg(set));
        QFile::link(path, names.back());
    }
    return names;
}

static void edit(KXImageProcessor& processor)
{
    processor.createSharpenLayerWithLevel(2, 1);
    auto crop = HWNCropDescription::descriptionForImageSize(processor.canvasSize());
    crop.setCropRect(crop.cropRect().adjusted(100, 100, -100, -100));
    processor.setCropDescription(crop);
    waitSeconds(0.5);
    waitUntil([&] { return !processor.isProcessing(); });
}

int main(int argc, char** argv)
{
    const QApplication application(argc, argv);
    KXDialogs::setShared(std::make_unique<KXWidgetDialogs>());
    useDarkTheme();
    const int sets = argc > 1 ? QByteArray(argv[1]).toInt() : 20;
    const QTemporaryDir folder;
    const QStringList exposures = makeExposures(folder.path());

    KXLyrDocumentController controller;
    controller.openUntitledDocumentAndDisplay();
    const QWidget& window = *KXWindowController::sharedWindowController().window();
    int most = 0;
    for (int set = 0; set < sets; ++set) {
        controller.openFiles(underNewNames(exposures, set));
        QAbstractButton* create = nullptr;
        waitUntil([&] {
            create = window.findChild<QAbstractButton*>("createButton");
            return create && create->isEnabled();
        });
        create->click();
        const auto document = controller.currentMainModel();
        waitUntil([&] { return document->documentLoaded(); });
        edit(*document->imageProcessor());
        most = std::max(most, megabytesInUse());
        document->resetChanges(); // else the next one asks about them
    }
    controller.closeAllDocuments();
    controller.openUntitledDocumentAndDisplay();
    waitSeconds(3);
    std::printf(
        "%d sets: %d MB on the start screen, %d MB with a picture\n", sets, megabytesInUse(), most);
    controller.closeAllDocuments();
    KXWindowController::endSharedWindowController();
}
