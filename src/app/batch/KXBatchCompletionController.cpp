#include "batch/KXBatchCompletionController.h"

#include "controls/formControls.h"
#include "processes/opening.h"
#include "resources/KXSLocalization.h"
#include "resources/application.h"
#include "resources/pictures.h"
#include "theme/theme.h"

#include <QFileInfo>
#include <QVBoxLayout>

#include <set>

QString BatchResult::folder() const
{
    std::set<QString> folders;
    for (const BatchItem& item : made)
        folders.insert(QFileInfo(item.newPath).path());
    return folders.size() == 1 ? *folders.begin() : QString();
}

QWidget* KXBatchCompletionController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(48, 40, 48, 24);
    rows->setSpacing(theme().spacing);
    rows->addStretch();
    addOutlet(rows, completionImage, "completionImage");
    addOutlet(rows, completionTextfield, "completionTextfield");
    completionTextfield->setFont(kitFont(20, QFont::DemiBold));
    countLabel = secondaryLabel();
    countLabel->setObjectName("countLabel");
    rows->addWidget(countLabel);
    for (QLabel* label : {completionImage, completionTextfield, countLabel})
        label->setAlignment(Qt::AlignHCenter);

    rows->addSpacing(theme().margin);
    addOutlet(rows, failedPathsTableView, "failedPathsTableView");
    failedPathsTableView->setAccessibleName(localized("Pictures that were not made"));
    failedPathsTableView->setSelectionMode(QAbstractItemView::NoSelection);
    failedPathsTableView->setWordWrap(true);
    rows->setStretchFactor(failedPathsTableView, 4);
    rows->addStretch();

    auto* buttons = new QHBoxLayout;
    rows->addLayout(buttons);
    buttons->addStretch();
    showInFinderButton = formButton(localized("Open Folder"));
    backButton = formButton(localized("Back to %1").arg(applicationName()));
    backButton->setDefault(true);
    buttons->addWidget(showInFinderButton);
    buttons->addWidget(backButton);
    buttons->addStretch();
    QObject::connect(
        showInFinderButton, &QAbstractButton::clicked, view, [this] { openFile(m_folder); });
    QObject::connect(backButton, &QAbstractButton::clicked, view, [this] {
        if (const auto report = onOkButton)
            report();
    });
    return view;
}

void KXBatchCompletionController::showResult(const BatchResult& result)
{
    view();
    const qsizetype made = qsizetype(result.made.size()), failed = qsizetype(result.failed.size());
    const bool isComplete = result.isFinished && failed == 0;
    const QString picture = isComplete ? "icon_batch_success" : "icon_batch_cancel";
    completionImage->setPixmap(properImageNamed(picture).pixmap(48));
    completionTextfield->setText(isComplete ? localized("Batch completed successfully")
            : result.isFinished
            ? localized("%1 of %2 pictures could not be made").arg(failed).arg(made + failed)
            : localized("Batch processing has been canceled"));
    m_folder = result.folder();
    const QString name = QFileInfo(m_folder).fileName();
    countLabel->setText(name.isEmpty() ? localized("New files: %1").arg(made)
                                       : localized("New files in “%2”: %1").arg(made).arg(name));
    showInFinderButton->setVisible(!m_folder.isEmpty());
    showFailures(result);
}

void KXBatchCompletionController::showFailures(const BatchResult& result)
{
    failedPathsTableView->clear();
    failedPathsTableView->setVisible(!result.failed.empty());
    for (const auto& [item, reason] : result.failed) {
        auto* row = new QListWidgetItem(
            item.title() + "\n" + (reason.isEmpty() ? localized("It was not processed.") : reason));
        row->setToolTip(item.source().toLocalFile());
        failedPathsTableView->addItem(row);
    }
}
