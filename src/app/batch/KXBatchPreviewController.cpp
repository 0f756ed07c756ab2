#include "batch/KXBatchPreviewController.h"

#include "batch/foundPictures.h"
#include "controls/KXSSegmentedControl.h"
#include "controls/formControls.h"
#include "defaults/KXUserDefaults.h"
#include "document/KXCommonHelper.h"
#include "document/KXLyrValidateURLs.h"
#include "lists/KXSOpenDragView.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXFileOpenResultsWindow.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "views/KXAbstractBackgroundView.h"
#include "views/subviews.h"

#include <QFileInfo>
#include <QVBoxLayout>

static constexpr char folderKey[] = "LastOpenedDirectoryPreview";
static constexpr char subfoldersKey[] = "KXBatchPreviewIncludeSubfolders";

KXBatchPreviewController::KXBatchPreviewController()
{
    m_model.didChange = [this] { modelDidChange(); };
    m_model.foundInvalidFiles = [this](const QStringList& paths) { showInvalidFiles(paths); };
    m_model.didFinishLoadURLs = [this] {
        m_singleCollectionController.scrollTop();
        m_bracketCollectionController.scrollTop();
    };
    const auto remove = [this](const QList<QUrl>& urls) { removeURLs(urls); };
    m_singleCollectionController.deleteUrls = m_bracketCollectionController.deleteUrls = remove;
}

// ---- the view

static KXAbstractBackgroundView* makeBar()
{
    auto* bar = new KXAbstractBackgroundView;
    bar->setBackgroundColor(uiPropertiesColorForKey("KXBatchProcessingHeaderColor"));
    auto* columns = new QHBoxLayout(bar);
    columns->setContentsMargins(theme().margin, theme().margin, theme().margin, theme().margin);
    columns->setSpacing(16);
    return bar;
}

QWidget* KXBatchPreviewController::makeView()
{
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(uiPropertiesColorForKey("KXBatchProcessingBackgroundColor"));
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addWidget(makeHeader());
    addOutlet(rows, previewContainer, "previewContainer");
    auto* pictures = new QVBoxLayout(previewContainer);
    pictures->setContentsMargins(0, theme().spacing, 0, 0);
    pictures->addWidget(m_singleCollectionController.view());
    pictures->addWidget(m_bracketCollectionController.view());
    rows->addWidget(makeInvitation());
    rows->setStretch(1, 1);
    rows->setStretch(2, 1);
    rows->addWidget(makeButtonRow());
    addDropArea(view);
    return view;
}

void KXBatchPreviewController::viewDidLoad() { setUseBrackets(m_model.useBrackets); }

QWidget* KXBatchPreviewController::makeHeader()
{
    QWidget* header = makeBar();
    auto* columns = static_cast<QHBoxLayout*>(header->layout());
    addOutlet(columns, singleBracketControl, "singleBracketControl");
    singleBracketControl->setTitles({localized("HDR Brackets"), localized("Single Images")});
    singleBracketControl->action
        = [this] { setUseBrackets(singleBracketControl->selectedSegment() == 0); };
    columns->addWidget(outlet(
        toneMappingCheckBox, "toneMappingCheckBox", formCheckBox(localized("Tone mapping"))));
    toneMappingCheckBox->setChecked(m_model.isToneMappingOn);
    QObject::connect(toneMappingCheckBox, &QAbstractButton::clicked, header,
        [this](bool isOn) { m_model.isToneMappingOn = isOn; });
    columns->addStretch();
    columns->addWidget(outlet(countLabel, "countLabel", secondaryLabel()));
    return header;
}

QWidget* KXBatchPreviewController::makeInvitation()
{
    dragPreviewView = new QWidget;
    dragPreviewView->setObjectName("dragPreviewView");
    auto* rows = new QVBoxLayout(dragPreviewView);
    rows->setSpacing(theme().spacing);
    rows->addStretch();
    auto* title = new QLabel(localized("Drop photographs or folders here"));
    title->setFont(kitFont(20, QFont::DemiBold));
    rows->addWidget(title, 0, Qt::AlignHCenter);
    rows->addWidget(outlet(groupingLabel, "groupingLabel",
                        secondaryLabel(localized("Exposures of one scene are put together."))),
        0, Qt::AlignHCenter);
    rows->addSpacing(16);
    rows->addWidget(outlet(loadButton, "loadButton", formButton(localized("Choose Images..."))));
    rows->setAlignment(loadButton, Qt::AlignHCenter);
    rows->addStretch();
    QObject::connect(loadButton, &QAbstractButton::clicked, dragPreviewView,
        [this] { loadImagesButtonPressed(); });
    return dragPreviewView;
}

QWidget* KXBatchPreviewController::makeButtonRow()
{
    QWidget* row = makeBar();
    auto* columns = static_cast<QHBoxLayout*>(row->layout());
    columns->addWidget(
        outlet(addMoreImagesButton, "addMoreImagesButton", formButton(localized("Add Images..."))));
    columns->addWidget(outlet(includeSubfoldersCheckBox, "includeSubfoldersCheckBox",
        formCheckBox(localized("Include subfolders"))));
    const QVariant includes = KXUserDefaults::standardUserDefaults().objectForKey(subfoldersKey);
    setIncludesSubfolders(includes.isNull() || includes.toBool());
    addOutlet(columns, spinner, "spinner");
    columns->addWidget(outlet(processingLabel, "processingLabel", secondaryLabel()));
    columns->addStretch();
    columns->addWidget(outlet(closeButton, "closeButton", formButton(localized("Cancel"))));
    columns->addWidget(outlet(processButton, "processButton", formButton(localized("Next"))));
    processButton->setDefault(true);

    const auto serve = [row](QAbstractButton* button, auto action) {
        QObject::connect(button, &QAbstractButton::clicked, row, action);
    };
    serve(addMoreImagesButton, [this] { loadImagesButtonPressed(); });
    serve(includeSubfoldersCheckBox, [this](bool isOn) { setIncludesSubfolders(isOn); });
    serve(processButton, [this] { processButtonPressed(); });
    serve(closeButton, [this] {
        if (const auto close = closeBatchHandler)
            close();
    });
    return row;
}

void KXBatchPreviewController::viewWillAppear()
{
    m_thumbs.setGenerateThumbSuspended(false);
    adjustUI();
}

// ---- what comes

void KXBatchPreviewController::addDropArea(QWidget* view)
{
    auto* area = new KXBatchPreviewDragView(view);
    area->validateURLs
        = [](const QList<QUrl>& urls) { return std::ranges::any_of(urls, mayHoldPictures); };
    area->didReceiveURLs = [this](const QList<QUrl>& urls) { addURLs(urls); };
    followSizeOfParent(area);
}

void KXBatchPreviewController::loadImagesButtonPressed()
{
    auto& defaults = KXUserDefaults::standardUserDefaults();
    const auto panel = std::make_shared<KXFilePanel>();
    panel->allowsMultipleSelection = panel->canChooseDirectories = true;
    panel->allowedFileTypes = KXCommonHelper::imageExtensions();
    panel->directory = defaults.stringForKey(folderKey);
    const std::shared_ptr<QCheckBox> subfolders(formCheckBox(localized("Include subfolders")));
    subfolders->setChecked(includeSubfoldersCheckBox->isChecked());
    panel->accessoryView = subfolders.get();
    KXDialogs::shared().filePanel(panel, view()->window(), m_guard([=, this](bool isChosen) {
        if (!isChosen || panel->URLs.isEmpty())
            return;
        KXUserDefaults::standardUserDefaults().setObject(panel->directory, folderKey);
        setIncludesSubfolders(subfolders->isChecked());
        addURLs(panel->URLs);
    }));
}

void KXBatchPreviewController::setIncludesSubfolders(bool includes)
{
    includeSubfoldersCheckBox->setChecked(includes);
    KXUserDefaults::standardUserDefaults().setObject(includes, subfoldersKey);
}

void KXBatchPreviewController::addURLs(const QList<QUrl>& urls)
{
    m_model.addURLs(urls, includeSubfoldersCheckBox->isChecked());
}

void KXBatchPreviewController::removeURLs(const QList<QUrl>& urls)
{
    m_thumbs.removeURLs(urls);
    m_model.removeURLs(urls);
}

void KXBatchPreviewController::showInvalidFiles(const QStringList& paths)
{
    QWidget* window = view()->window();
    if (paths.size() == 1)
        return KXDialogs::shared().alert(
            KXLyrValidateURLs::alertFileCouldNotBeOpened(QUrl::fromLocalFile(paths.front())),
            window, [](KXAlertAnswer) {});
    QStringList names;
    for (const QString& path : paths)
        names << QFileInfo(path).fileName();
    (new KXFileOpenResultsWindow(names))->showInWindow(window);
}

// ---- what shows

void KXBatchPreviewController::setUseBrackets(bool useBrackets)
{
    m_model.useBrackets = useBrackets;
    singleBracketControl->setSelectedSegment(useBrackets ? 0 : 1);
    m_bracketCollectionController.view()->setVisible(useBrackets);
    m_singleCollectionController.view()->setVisible(!useBrackets);
    modelDidChange();
}

void KXBatchPreviewController::modelDidChange()
{
    if (m_model.useBrackets)
        m_bracketCollectionController.reloadData();
    else
        m_singleCollectionController.reloadData();
    adjustUI();
}

QString KXBatchPreviewController::countText() const
{
    const qsizetype pictures = m_model.URLs().size(), sets = m_model.brackets().size();
    if (pictures == 0)
        return {};
    const QString all
        = pictures == 1 ? localized("1 picture") : localized("%1 pictures").arg(pictures);
    if (!m_model.useBrackets)
        return all;
    return (sets == 1 ? localized("1 set") : localized("%1 sets").arg(sets)) + ", " + all;
}

void KXBatchPreviewController::adjustUI()
{
    const bool isEmpty = m_model.URLs().isEmpty(),
               isBusy = m_model.parsingURLs() || m_model.parsingBrackets();
    const bool isInvited = isEmpty && !isBusy;
    processButton->setEnabled(!m_model.items().isEmpty() && !isBusy);
    dragPreviewView->setVisible(isInvited);
    previewContainer->setVisible(!isInvited);
    addMoreImagesButton->setVisible(!isInvited);
    groupingLabel->setVisible(m_model.useBrackets);
    toneMappingCheckBox->setVisible(!m_model.useBrackets);
    countLabel->setText(countText());
    processingLabel->setText(isBusy ? localized("Reading...") : QString());
    isBusy ? spinner->startAnimation() : spinner->stopAnimation();
}

void KXBatchPreviewController::processButtonPressed()
{
    m_thumbs.setGenerateThumbSuspended(true);
    if (const auto report = completionHandler)
        report();
}
