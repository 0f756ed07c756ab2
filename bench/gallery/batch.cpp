#include "pages.h"

#include "batch/KXBatchOptionsViewController.h"
#include "batch/KXBatchPreviewCell.h"
#include "batch/KXBatchProcessViewController.h"
#include "batch/KXBatchProgressIndicator.h"
#include "batch/KXVeltrixBatchProcessing.h"
#include "hosts/KXSPluginsInstallWindow.h"

#include <QListWidget>
#include <QPainter>
#include <QVBoxLayout>

static QPixmap landscape(const QColor& sky, const QColor& horizon, const QColor& mountains)
{
    QPixmap picture(600, 400);
    QPainter painter(&picture);
    QLinearGradient light(0, 0, 0, 330);
    light.setColorAt(0, sky);
    light.setColorAt(1, horizon);
    painter.fillRect(picture.rect(), light);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(mountains);
    painter.drawPolygon(
        QPolygon({{0, 400}, {0, 290}, {170, 170}, {330, 300}, {460, 220}, {600, 320}, {600, 400}}));
    return picture;
}

static const QPixmap& samplePicture(int index)
{
    static const QPixmap pictures[] = {
        landscape("#2b4a73", "#e9b48a", "#2c2a35"),
        landscape("#3c7fb1", "#d8e6ea", "#3d4f45"),
        landscape("#1b2140", "#7a5c86", "#12131d"),
    };
    return pictures[index % 3];
}

namespace {

// As the application does it: with lists of presets beside the form.
class OptionsSample : public KXBatchOptionsViewController {
protected:
    void viewDidLoad() override
    {
        KXBatchOptionsViewController::viewDidLoad();
        auto* presets = new QListWidget;
        presets->addItems({"Last Used", "For the web", "For printing", "For e-mail"});
        presetsColumn->insertWidget(0, presets, 1);
        items = {{{QUrl("file:///DSC_0815.jpg")}}};
        batchOptions.saveType = "public.tiff";
        batchOptions.sizeToFitType = 3;
        batchOptions.dimensions = {1920, 1080};
        batchOptions.prefixNamingOptions = {"Iceland #-", 1};
        batchOptions.chooseFolder = true;
        batchOptions.outputFolderPath = "/pictures/Iceland/Finished";
    }
};

} // namespace

static QWidget* framed(QWidget* screen, int height)
{
    screen->setFixedSize(820, height);
    return screen;
}

static std::shared_ptr<KXBatchProcessViewController> sampleProcess()
{
    const auto screen = std::make_shared<KXBatchProcessViewController>();
    screen->view();
    screen->updateMainImage(samplePicture(0));
    screen->destPathLabel->setText("/pictures/Iceland/Finished/Iceland 4-DSC.tiff");
    screen->progressIndicator->setMaxValue(12);
    screen->progressIndicator->setCurrentValue(3);
    screen->updateStatusLabel();
    return screen;
}

static QWidget* cells()
{
    auto* row = new QWidget;
    auto* columns = new QHBoxLayout(row);
    columns->setContentsMargins({});
    columns->setSpacing(4);
    columns->setAlignment(Qt::AlignLeft);
    for (int i = 0; i < 5; ++i) {
        auto* cell = new KXBatchPreviewCell;
        cell->setFixedSize(cell->sizeHint());
        cell->setImageURL(QUrl(QString("file:///DSC_%1.jpg").arg(i)));
        cell->deleteCallback = [cell](const QUrl&) { cell->hide(); };
        if (i < 3)
            cell->imagePreview->setPixmap(samplePicture(i));
        cell->setSelected(i == 1);
        if (i == 2)
            cell->findChild<QAbstractButton*>()->show(); // as under the mouse
        if (i == 3)
            cell->spinner->startAnimation();
        columns->addWidget(cell);
    }
    return row;
}

static QWidget* makePage()
{
    static const auto options = std::make_shared<OptionsSample>(); // as long as their views
    static const auto process = sampleProcess();
    auto* page = new QWidget;
    auto* rows = new QVBoxLayout(page);
    rows->setSpacing(24);
    rows->addWidget(
        galleryGroup("Pictures: at rest, selected, under the mouse, loading, empty", {cells()}));
    rows->addWidget(galleryGroup("How to write them", {framed(options->view(), 640)}));
    rows->addWidget(galleryGroup("How far it is", {framed(process->view(), 420)}));
    rows->addStretch();
    return page;
}

static void open(QWidget* page, const QString& name)
{
    if (name == "window")
        KXVeltrixBatchProcessing::sharedBatchProcessing().showBatchProcessingIfNeeded(page);
    if (name == "error") {
        auto* width = page->findChild<QLineEdit*>("dimensionsWidthTextField");
        width->setText("12");
        Q_EMIT width->textEdited("12");
    }
    if (name == "plug-ins")
        (new KXSPluginsInstallWindow)->showInWindow(page);
}

static const bool added = addGalleryPage({"Batch", makePage, open});
