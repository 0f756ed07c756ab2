#include "window/KXOpenImageController.h"

#include "classes/classes.h"
#include "commands/KXUIReaction.h"
#include "commands/KXUserInterfaceService.h"
#include "document/KXDocumentController.h"
#include "reports/events.h"
#include "reports/openingPlace.h"
#include "resources/KXBundle.h"
#include "resources/KXSLocalization.h"
#include "resources/KXServiceUtils.h"
#include "resources/application.h"
#include "resources/pictures.h"
#include "tables/KXMode.h"
#include "theme/theme.h"
#include "time/threads.h"
#include "views/KXAbstractBackgroundView.h"
#include "views/subviews.h"
#include "window/fileDrops.h"
#include "window/samplePictures.h"

static const bool registered = registerClass<KXOpenImageController, KXViewController>();

static constexpr QSize stripSize(328, 72);

// ---- what it does

static void openFiles(const QStringList& paths)
{
    KXDocumentController::sharedDocumentController()->openFiles(paths);
}

static void loadDocument()
{
    KXGenericAction::openImageInRAWUndefined().fire();
    KXDocumentController::sharedDocumentController()->openDocument();
}

void KXOpenImageController::loadSampleImages()
{
    if (mainModel && mainModel->appState()->isCurrentMode({KXModeTransit}))
        return;
    loadSampleImagesButton->setEnabled(false); // a second click would open them twice
    KXAppLaunchAction::openSampleImage().fire();
    openFiles(samplePictures());
}

void KXOpenImageController::showBatchProcessing()
{
    KXUIReaction(*mainModel).reactionMark(KXUIIdBatch);
}

bool KXOpenImageController::hasBatchProcessing() const
{
    return mainModel && isClassRegistered("KXLyrVeltrixBatchProcessingController")
        && !KXUserInterfaceService::sharedInstance().hidden(
            KXUIIdBatch, mainModel->appState()->currentMode());
}

// ---- the view

static QLabel* makeText(const QString& text, const QFont& font, const QColor& color)
{
    auto* label = new QLabel(text);
    label->setTextFormat(Qt::PlainText);
    label->setAlignment(Qt::AlignCenter);
    label->setFont(font);
    QPalette palette;
    palette.setColor(QPalette::WindowText, color);
    label->setPalette(palette);
    return label;
}

static QWidget* makeMark()
{
    auto* mark = new KXAbstractBackgroundView;
    mark->setBackgroundImage(properImageNamed("lyrafen"));
    mark->setFixedSize(96, 96);
    return mark;
}

static QIcon transparentPicture(QSize size)
{
    QPixmap picture(size);
    picture.fill(Qt::transparent);
    return picture;
}

QWidget* KXOpenImageController::makeView()
{
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(theme().window);
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(20, 20, 20, 14);
    rows->setSpacing(0);
    rows->addStretch(1);
    addInvitation(rows);
    rows->addSpacing(40);
    addSamples(rows);
    rows->addStretch(1);
    addLinks(rows);
    addImprint(rows);

    addFileDrops(view);
    return view;
}

void KXOpenImageController::addInvitation(QBoxLayout* rows)
{
    rows->addWidget(makeMark(), 0, Qt::AlignHCenter);
    rows->addSpacing(24);
    rows->addWidget(
        makeText(localized("Start with a photograph"), kitFont(26, QFont::DemiBold), theme().text));
    rows->addSpacing(8);
    rows->addWidget(makeText(localized("One picture, or several exposures of the same scene"),
        kitFont(14), theme().secondaryText));
    rows->addSpacing(28);

    addOutlet(rows, openButton, "openButton");
    openButton->setText(localized("Open Image..."));
    openButton->setDefault(true);
    openButton->setFocusPolicy(Qt::TabFocus);
    openButton->setFont(kitFont(14, QFont::DemiBold));
    openButton->setFixedSize(200, 40);
    rows->setAlignment(openButton, Qt::AlignHCenter);
    QObject::connect(openButton, &QAbstractButton::clicked, openButton, loadDocument);
    rows->addSpacing(12);
    rows->addWidget(
        makeText(localized("or drop photographs here"), kitFont(12), theme().secondaryText));

    rows->addSpacing(20);
    addOutlet(rows, batchProcessingButton, "batchProcessingButton");
    batchProcessingButton->setText(localized("Batch Processing..."));
    rows->setAlignment(batchProcessingButton, Qt::AlignHCenter);
    QObject::connect(batchProcessingButton, &QAbstractButton::clicked, batchProcessingButton,
        [this] { showBatchProcessing(); });
}

void KXOpenImageController::addSamples(QBoxLayout* rows)
{
    rows->addWidget(makeText(
        localized("Nothing at hand? Try the sample picture"), kitFont(12), theme().secondaryText));
    rows->addSpacing(6);
    addOutlet(rows, loadSampleImagesButton, "loadSampleImagesButton");
    loadSampleImagesButton->setText(localized("Open the Sample Picture")); // for screen readers
    loadSampleImagesButton->setPictogramPosition(KXButton::Alone);
    loadSampleImagesButton->setPictogram(transparentPicture(stripSize)); // holds the place
    loadSampleImagesButton->setIconSize(stripSize);
    loadSampleImagesButton->setCursor(Qt::PointingHandCursor);
    rows->setAlignment(loadSampleImagesButton, Qt::AlignHCenter);
    QObject::connect(loadSampleImagesButton, &QAbstractButton::clicked, loadSampleImagesButton,
        [this] { loadSampleImages(); });
}

void KXOpenImageController::addLinks(QBoxLayout* rows)
{
    auto* links = new QHBoxLayout;
    rows->addLayout(links);
    rows->addSpacing(10);
    links->setSpacing(16);
    links->addStretch();
    const auto addLink
        = [&](KXButton*& button, const char* name, const char* key, const char* title) {
              const QString link = KXServiceUtils::externalProperties()[key].toString();
              addOutlet(links, button, name);
              button->setText(localized(title));
              button->setFlat(true);
              button->setHyperlink(link);
              button->setVisible(!link.isEmpty());
          };
    addLink(appProductButton, "appProductButton", "KXLoadImageAppProduct", "About Lyrafen");
    addLink(appNewsButton, "appNewsButton", "KXLoadImageWhatsNew", "What's New");
    addLink(appGuideButton, "appGuideButton", "KXLoadImageUserGuide", "User Guide");
    addLink(appPresetsButton, "appPresetsButton", "KXLoadImageMorePresets", "More Looks");
    links->addStretch();
}

void KXOpenImageController::addImprint(QBoxLayout* rows)
{
    const auto add = [](QLabel*& label, const char* name, const QString& text) {
        label = makeText(text, kitFont(11), theme().secondaryText);
        label->setObjectName(name);
        return label;
    };
    auto* imprint = new QHBoxLayout;
    const QString copyright = appBundle().infoDictionary()["NSHumanReadableCopyright"].toString();
    imprint->addWidget(add(copyrightLabel, "copyrightLabel", localized(copyright)));
    imprint->addStretch();
    imprint->addWidget(add(versionLabel, "versionLabel",
        localized("v%1 (%2)").arg(shortVersionString(), longVersionString())));
    rows->addLayout(imprint);
}

// ---- its life

void KXOpenImageController::viewDidLoad()
{
    reportOpeningUnderPlaceOf(KXAppLaunchAction::standaloneExecution());
}

void KXOpenImageController::viewWillAppear()
{
    loadSampleImagesButton->setEnabled(true);
    batchProcessingButton->setVisible(hasBatchProcessing());
}

// The pictures come after the first paint, which waits for nothing.
void KXOpenImageController::viewDidAppear()
{
    performBackgroundBlock(
        [ratio = std::ceil(view()->devicePixelRatioF())] {
            return stripOfPictures(samplePictures(), stripSize, ratio);
        },
        m_guard([this](const QImage& strip) {
            loadSampleImagesButton->setPictogram(QIcon(QPixmap::fromImage(strip)));
        }));
}
