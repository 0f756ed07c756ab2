#include "merge/KXHDRMergeViewController.h"

#include "animation/alpha.h"
#include "commands/KXUIReaction.h"
#include "commands/notifications.h"
#include "files/exposures.h"
#include "resources/KXSLocalization.h"
#include "sheets/innerFocus.h"
#include "theme/theme.h"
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
        exposures << Exposure{url, {}};
    setExposures(exposures);
    sortByExposure();
}

std::vector<KXNotificationObserver> KXHDRMergeViewController::notificationObserversForMainModel()
{
    return {{kKXCreateHDRNotification, mainModel, [this] { createHDR(); }}};
}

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

QList<QUrl> KXHDRMergeViewController::urls() const
{
    QList<QUrl> urls;
    for (const Exposure& exposure : m_exposures)
        urls << exposure.url;
    return urls;
}

void KXHDRMergeViewController::setExposures(const QList<Exposure>& exposures)
{
    m_exposures = exposures;
    headerLabel->setText(exposures.size() < 2
            ? localized("An HDR image will be made from this image")
            : localized("An HDR image will be made from these images"));
    m_optionsController.setExposures(exposures);
    m_previewController.setExposures(exposures);
}

// Where the files don't say how they were exposed, they stay in the order in which they came.
void KXHDRMergeViewController::sortByExposure()
{
    const auto show = [this](const QList<QUrl>& sorted, const QList<double>& evs) {
        QList<Exposure> exposures;
        for (int i = 0; i < sorted.size(); ++i)
            exposures << Exposure{sorted[i], evs[i]};
        if (exposures.isEmpty())
            exposures = m_exposures;
        for (Exposure& exposure : exposures)
            exposure.ev = exposure.ev.value_or(0);
        setExposures(exposures);
    };
    sortUrlsByEvsWithCompletion(urls(), m_guard(show));
}

void KXHDRMergeViewController::removeURL(const QUrl& url)
{
    QList<Exposure> exposures = m_exposures;
    exposures.removeIf([&](const Exposure& exposure) { return exposure.url == url; });
    setExposures(exposures);
    if (m_previewController.collectionView->hasFocus()) // for a button that has gone
        view()->setFocus();
}

// ---- the answer

void KXHDRMergeViewController::createHDR()
{
    if (!createButton->isEnabled())
        return;
    createButton->setEnabled(false); // one picture is enough
    mainModel->reaction()->reactionMark(KXUIIdCreateHDR,
        QVariantMap{{"urls", QVariant::fromValue(urls())},
            {"hdrSettingsModel", QVariant::fromValue(hdrSettingsModel())}});
}

void KXHDRMergeViewController::cancelHDR()
{
    if (cancelButton->isEnabled())
        mainModel->reaction()->reactionMark(KXUIIdCancelHDR);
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
    createButton->setEnabled(false);
    cancelButton->setEnabled(false);
    fadeTo(view(), 0, kSecondsToFade,
        [view = QPointer(view()), completion = std::move(completion)](bool) {
            if (view)
                view->setParent(nullptr);
            if (completion)
                completion();
        });
}
