#include "canvas/KXHistogramViewController.h"

#include "animation/alpha.h"
#include "classes/classes.h"
#include "document/appStateNotifications.h"
#include "resources/KXSLocalization.h"
#include "theme/painting.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "views/KXTrackingView.h"

#include <QApplication>

static const bool registered = registerClass<KXHistogramViewController, KXViewController>();

static constexpr int kHeight = 110;
static constexpr double kFadeSeconds = 0.2;

// ---- the view

QWidget* KXHistogramViewController::makeView()
{
    auto* view = new KXTrackingView;
    view->setFixedHeight(kHeight);
    view->setBackgroundColor(uiPropertiesColorForKey("KXHistogramViewBackgroundColorKey"));
    view->updateCallback = [this](bool isEntering) { mouseDidCross(isEntering); };

    auto* columns = new QHBoxLayout(view); // leaves 256 pixels for as many tones
    columns->setContentsMargins(1, 1, 1, 0);
    columns->setSpacing(1);
    addClipButton(columns, shadowsClipButton, "shadowsClipButton");
    addOutlet(columns, histogramView, "histogramView");
    columns->setStretchFactor(histogramView, 1);
    addClipButton(columns, highlightsClipButton, "highlightsClipButton");
    return view;
}

void KXHistogramViewController::addClipButton(QLayout* columns, KXButton*& button, const char* name)
{
    addOutlet(columns, button, name);
    columns->setAlignment(button, Qt::AlignTop);
    button->setCheckable(true);
    button->setFixedSize(20, 20);
    button->setPictogram("clipping");
    setAlpha(button, 0);
}

void KXHistogramViewController::viewDidLoad()
{
    const auto describe = [](KXButton* button, const QString& text, const QString& onPicture) {
        button->setAccessibleName(text);
        button->setToolTip(text);
        button->setPushedPictogram(onPicture);
    };
    describe(shadowsClipButton, localized("Show Clipped Shadows"), "clipping_shadows");
    describe(highlightsClipButton, localized("Show Clipped Highlights"), "clipping_highlights");

    QObject::connect(shadowsClipButton, &QAbstractButton::clicked, view(), [this](bool isOn) {
        if (mainModel)
            mainModel->appState()->setColdPixelsShown(isOn);
        validateClippingButtons(); // some modes refuse
    });
    QObject::connect(highlightsClipButton, &QAbstractButton::clicked, view(), [this](bool isOn) {
        if (mainModel)
            mainModel->appState()->setHotPixelsShown(isOn);
        validateClippingButtons();
    });
    QObject::connect(qApp, &QApplication::focusChanged, view(),
        m_guard([this](QWidget*, QWidget*) { validateClippingButtons(); }));

    thumbnailDidChange();
    validateClippingButtons();
}

// ---- the document

void KXHistogramViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(std::move(model));
    thumbnailDidChange();
    validateClippingButtons();
}

std::vector<KXNotificationObserver> KXHistogramViewController::notificationObserversForMainModel()
{
    const auto document = mainModel.lock();
    return {
        {kKXClippedPixelsModeDidChangeNotification, document->appState(),
            [this] { validateClippingButtons(); }},
        {kKXProcessedThumbnailDidChange, document, [this] { thumbnailDidChange(); }},
    };
}

void KXHistogramViewController::thumbnailDidChange()
{
    if (isViewLoaded())
        histogramView->setImage(mainModel ? mainModel->processedThumbnail() : nullptr);
}

// ---- clipped pixels

void KXHistogramViewController::validateClippingButtons()
{
    if (!isViewLoaded())
        return;
    const auto state = mainModel ? mainModel->appState() : nullptr;
    const auto validate = [this](KXButton* button, bool isOn) {
        button->setEnabled(m_isHistogramEnabled);
        button->setChecked(isOn);
        const bool isShown
            = m_isHistogramEnabled && (m_isMouseInside || isOn || showsFocus(button));
        fadeTo(button, isShown, kFadeSeconds);
    };
    validate(shadowsClipButton, state && state->isColdPixelsShown());
    validate(highlightsClipButton, state && state->isHotPixelsShown());
}

// ---- the mouse

void KXHistogramViewController::mouseDidCross(bool isEntering)
{
    m_isMouseInside = isEntering;
    validateClippingButtons();
}

void KXHistogramViewController::setHistogramEnabled(bool isEnabled)
{
    if (isEnabled == m_isHistogramEnabled)
        return;
    m_isHistogramEnabled = isEnabled;
    view();
    histogramView->setEnabled(isEnabled);
    validateClippingButtons();
}
