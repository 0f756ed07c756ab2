#include "batch/KXBatchProcessViewController.h"

#include "batch/KXBatchProgressIndicator.h"
#include "batch/PicturePreview.h"
#include "controls/formControls.h"
#include "resources/KXSLocalization.h"
#include "text/PathLabel.h"
#include "theme/theme.h"

#include <QVBoxLayout>

QWidget* KXBatchProcessViewController::makeView()
{
    auto* view = new QWidget;
    auto* pages = new QVBoxLayout(view);
    pages->setContentsMargins({});
    addOutlet(pages, processingContainer, "processingContainer");

    auto* rows = new QVBoxLayout(processingContainer);
    rows->setContentsMargins(24, 24, 24, 20);
    rows->setSpacing(20);
    previewImageView = new PicturePreview(PicturePreview::Fit::Inside);
    previewImageView->setObjectName("previewImageView");
    rows->addWidget(previewImageView, 1);
    rows->addWidget(makeProgressRows());
    return view;
}

QWidget* KXBatchProcessViewController::makeProgressRows()
{
    auto* view = new QWidget;
    auto* rows = new QGridLayout(view);
    rows->setContentsMargins({});
    rows->setHorizontalSpacing(16);
    rows->setVerticalSpacing(theme().spacing);
    rows->setColumnStretch(0, 1);

    destPathLabel = new PathLabel;
    destPathLabel->setObjectName("destPathLabel");
    rows->addWidget(destPathLabel, 0, 0);
    statusLabel = secondaryLabel();
    statusLabel->setObjectName("statusLabel");
    rows->addWidget(statusLabel, 0, 1, Qt::AlignRight);
    addOutlet(rows, progressIndicator, "progressIndicator");
    progressIndicator->setAccessibleName(localized("Progress"));
    rows->addWidget(progressIndicator, 1, 0, 1, 2);

    cancelButton = formButton(localized("Cancel"));
    cancelButton->setObjectName("cancelButton");
    QObject::connect(cancelButton, &QPushButton::clicked, view, [this] { cancelButtonPressed(); });
    rows->setRowMinimumHeight(2, theme().spacing);
    rows->addWidget(cancelButton, 3, 0, 1, 2, Qt::AlignHCenter);
    return view;
}

void KXBatchProcessViewController::okButtonPressed()
{
    if (const auto complete = completionHandler)
        complete(true);
}

void KXBatchProcessViewController::cancelButtonPressed()
{
    if (const auto run = processingController)
        run->cancelProcessing();
}

void KXBatchProcessViewController::updateMainImage(const QPixmap& image)
{
    previewImageView->setPixmap(image);
}

void KXBatchProcessViewController::updateStatusLabel()
{
    statusLabel->setText(localized("%1 of %2")
                             .arg(progressIndicator->currentValue())
                             .arg(progressIndicator->maxValue()));
}
