#include "merge/KXHDRMergeViewController.h"

#include "animation/alpha.h"
#include "files/urls.h"
#include "merging/measuredExposures.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "sheets/innerFocus.h"
#include "theme/painting.h"
#include "theme/theme.h"
#include "time/threads.h"
#include "views/KXAbstractBackgroundView.h"

static constexpr double kSecondsToFade = 0.2;

namespace {

// Covers the window: what lies behind takes no part until it has gone.
class DialogView : public KXAbstractBackgroundView {
public:
    DialogView()
    {
        setBackgroundColor(theme().window);
        setAttribute(Qt::WA_NoMousePropagation);
    }

protected:
    bool focusNextPrevChild(bool next) override
    {
        moveFocusInside(this, next);
        return true;
    }
};

} // namespace

KXHDRMergeViewController::KXHDRMergeViewController(
    std::shared_ptr<KXDocument> document, const QList<QUrl>& urls)
{
    setMainModel(std::move(document));
    m_previewController.removeURL = [this](const QUrl& url) { removeURL(url); };
    setAlpha(view(), 0);

    QList<Exposure> exposures;
    for (const QUrl& url : urls)
        exposures << Exposure{url};
    setExposures(exposures);
    sortByExposure();
}

KXHDRMergeViewController::~KXHDRMergeViewController() { m_measurement.request_stop(); }

QWidget* KXHDRMergeViewController::makeView()
{
    auto* view = new DialogView;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(0);

    addOutlet(rows, headerLabel, "headerLabel");
    headerLabel->setAlignment(Qt::AlignCenter);
    headerLabel->setFixedHeight(56);
    addOutlet(rows, previewCollectionContainer, "previewCollectionContainer");
    rows->setStretchFactor(previewCollectionContainer, 1);
    previewCollectionContainer->addContentWithFitToSize(m_previewController.contentView());
    rows->addWidget(makeBottomBar());

    return view;
}

QWidget* KXHDRMergeViewController::makeBottomBar()
{
    auto* bar = new KXAbstractBackgroundView;
    bar->setBackgroundColor(theme().panel);
    auto* columns = new QHBoxLayout(bar);
    columns->setContentsMargins(theme().margin, theme().margin, theme().margin, theme().margin);
    columns->setSpacing(theme().spacing);
    addOutlet(columns, settingsContainer, "settingsContainer");
    settingsContainer->addContentWithFitToSize(m_optionsController.contentView());
    columns->addStretch();
    addOutlet(columns, cancelButton, "cancelButton");
    addOutlet(columns, createButton, "createButton");

    cancelButton->setText(localized("Cancel"));
    createButton->setText(localized("Create HDR"));
    createButton->setDefault(true);
    for (QPushButton* button : {cancelButton, createButton})
        button->setFocusPolicy(Qt::TabFocus);
    QObject::connect(cancelButton, &QPushButton::clicked, bar, [this] { cancelHDR(); });
    QObject::connect(createButton, &QPushButton::clicked, bar, [this] { createHDR(); });
    return bar;
}

// ---- the exposures

QList<QUrl> KXHDRMergeViewController::urls() const { return urlsOf(m_exposures); }

void KXHDRMergeViewController::setExposures(const QList<Exposure>& exposures)
{
    m_exposures = exposures;
    headerLabel->setText(exposures.size() < 2
            ? localized("An HDR image will be made from this image")
            : localized("An HDR image will be made from these images"));
    m_optionsController.setExposures(exposures);
    m_previewController.setExposures(exposures);
}

void KXHDRMergeViewController::sortByExposure()
{
    performBackgroundBlock([urls = urls()] { return toldExposures(urls); },
        m_guard([this](const QList<Exposure>& told) {
            if (told.isEmpty())
                return measureExposures();
            setExposures(told);
            lightIsKnown();
        }));
}

// Where the files don't say how they were exposed, the pixels do. They stay in the order in which
// they came: the user is looking at them already.
void KXHDRMergeViewController::measureExposures()
{
    m_measurement.request_stop();
    m_measurement = {};
    m_isMeasured = true;
    m_isLightKnown = false;
    QList<Exposure> placed = m_exposures;
    for (Exposure& exposure : placed)
        exposure.isPlaced = true;
    setExposures(placed);

    const auto show
        = [this, stop = m_measurement.get_token()](const std::vector<std::optional<double>>& evs) {
              if (stop.stop_requested()) // some have been removed
                  return;
              QList<Exposure> exposures = m_exposures;
              for (int i = 0; i < exposures.size(); ++i)
                  exposures[i].ev = evs[i];
              setExposures(exposures);
              suggestMiddleExposure();
              lightIsKnown();
          };
    performBackgroundBlock(
        [paths = pathsArray(urls()), stop = m_measurement.get_token()] {
            return measuredExposures(paths, stop);
        },
        m_guard(show));
}

// In the order of files the reference may be the darkest. It stays if the user has chosen another.
void KXHDRMergeViewController::suggestMiddleExposure()
{
    int& reference = hdrSettingsModel()->ghostRefImageIdx;
    const auto middle = std::ranges::find_if(
        m_exposures, [](const Exposure& exposure) { return exposure.ev == 0.0; });
    if (reference == middlePlace(m_exposures.size()) && middle != m_exposures.end())
        reference = int(middle - m_exposures.begin());
}

void KXHDRMergeViewController::lightIsKnown()
{
    m_isLightKnown = true;
    if (const auto create = std::exchange(m_creation, {}))
        create();
}

void KXHDRMergeViewController::removeURL(const QUrl& url)
{
    QList<Exposure> exposures = m_exposures;
    exposures.removeIf([&](const Exposure& exposure) { return exposure.url == url; });
    setExposures(exposures);
    if (m_previewController.collectionView->hasFocus()) // for a button that has gone
        view()->setFocus();
    if (m_isMeasured) // compared with a picture of another scene, the others got wrong values
        measureExposures();
}

// ---- the answer

// Darkest first, also where the pixels alone tell it: the picture is called after the middle one.
void KXHDRMergeViewController::orderByLight()
{
    int& reference = hdrSettingsModel()->ghostRefImageIdx;
    const QUrl chosen = m_exposures.value(reference).url;
    sortByLight(m_exposures);
    reference = int(urls().indexOf(chosen));
}

void KXHDRMergeViewController::createHDR()
{
    if (!m_isLightKnown && m_exposures.size() > 1) {
        m_creation = [this, sheet = KXProgress::progressHold(view()->window(), "Loading...")] {
            createHDR();
        };
        return;
    }
    orderByLight();
    choose(MergeChoice{urls(), hdrSettingsModel()});
}

void KXHDRMergeViewController::cancelHDR() { choose({}); }

void KXHDRMergeViewController::pressFocusedButton()
{
    auto* focused = qobject_cast<QAbstractButton*>(view()->window()->focusWidget());
    const bool isPressed = focused && view()->isAncestorOf(focused) && !focused->isCheckable()
        && showsFocus(focused); // else the button in the accent color is meant
    isPressed ? focused->click() : createHDR();
}

// However often a key is pressed, one answer is enough.
void KXHDRMergeViewController::choose(const std::optional<MergeChoice>& choice)
{
    createButton->setEnabled(false);
    cancelButton->setEnabled(false);
    if (const auto tell = std::exchange(answer, {}))
        tell(choice);
}

// ---- coming and going

void KXHDRMergeViewController::hdrMergeControllerShow()
{
    fadeTo(view(), 1, kSecondsToFade);
    view()->window()->activateWindow();
    view()->setFocus();
}

void KXHDRMergeViewController::hdrMergeControllerHideWithCompletion(
    std::function<void()> completion)
{
    m_measurement.request_stop();
    fadeTo(view(), 0, kSecondsToFade,
        [view = QPointer(view()), completion = std::move(completion)](bool) {
            if (view)
                view->setParent(nullptr);
            if (completion)
                completion();
        });
}
