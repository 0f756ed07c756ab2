#include "editors/KXCurveEffectViewController.h"

#include "animation/alpha.h"
#include "editors/KXFiltersVCFactory.h"
#include "layers/partialPictures.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"

static const bool registered
    = KXFiltersVCFactory::registerFilterVC<KXCurveEffectViewController>({"VQRLCurveEffect"});

static constexpr double kSecondsBetweenHistograms = 0.1;
static constexpr QColor kColors[]{{255, 255, 255}, {255, 96, 84}, {96, 214, 116}, {98, 154, 255}};

// ---- the view

QWidget* KXCurveEffectViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(theme().spacing);
    auto* channels = new QHBoxLayout;
    channels->setSpacing(2);
    rows->addLayout(channels);
    channels->addStretch();
    addChannelButton(channels, rgbButton, "rgbButton", 0);
    addChannelButton(channels, redButton, "redButton", 1);
    addChannelButton(channels, greenButton, "greenButton", 2);
    addChannelButton(channels, blueButton, "blueButton", 3);
    channels->addStretch();
    rows->addWidget(makeCurves(), 0, Qt::AlignHCenter);
    selectCurve(0);
    return view;
}

void KXCurveEffectViewController::addChannelButton(
    QLayout* columns, KXButton*& button, const char* name, int channel)
{
    static const char* titles[]{"RGB", "R", "G", "B"};
    static const char* names[]{"All Colors", "Red", "Green", "Blue"};
    addOutlet(columns, button, name);
    button->setFlat(true);
    button->setCheckable(true);
    button->setAutoExclusive(true);
    button->setText(titles[channel]);
    button->setToolTip(localized(names[channel]));
    button->setAccessibleName(button->toolTip());
    button->setPushedFontColor(kColors[channel]);
    button->setFixedWidth(44);
    QObject::connect(
        button, &QAbstractButton::clicked, button, [this, channel] { selectCurve(channel); });
}

QWidget* KXCurveEffectViewController::makeCurves()
{
    curveView = new KXCurveView;
    curveView->setObjectName("curveView");
    curveView->setAccessibleName(localized("Curves"));
    curveView->action = [this] { curveChanged(); };
    curveView->didEndChanging = [this] { m_gesture.end(); };

    auto* curves = new QWidget;
    curves->setFixedSize(curveView->size());
    QRect area = KXCurveView::curveBounds();
    area.moveBottom(curves->height() - 1 - area.top());
    auto* ground = new KXAbstractBackgroundView(curves);
    ground->setBackgroundColor(theme().field);
    ground->setGeometry(area);
    histogramView = new KXHistogramView(curves);
    histogramView->setObjectName("histogramView");
    histogramView->setCurveHistogram(true);
    histogramView->setFocusPolicy(Qt::NoFocus);
    histogramView->setGeometry(area);
    setAlpha(histogramView, 0.5);
    curveView->setParent(curves);
    return curves;
}

// ---- from the effect to the curves

void KXCurveEffectViewController::setViewModel(std::shared_ptr<KXEffectViewModel> model)
{
    m_documentObservers.clear();
    if (model && model->mainModel())
        m_documentObservers.add(
            kKXProcessedThumbnailDidChange, model->mainModel(), [this] { imageDidChange(); });
    KXEffectViewController::setViewModel(std::move(model));
}

void KXCurveEffectViewController::reloadUI()
{
    validateSourceCurve();
    updateHistogram();
}

// Now and then is enough while a slider moves.
void KXCurveEffectViewController::imageDidChange()
{
    if (!m_histogramUpdate.isPending())
        m_histogramUpdate.start(kSecondsBetweenHistograms, [this] { updateHistogram(); });
}

void KXCurveEffectViewController::updateHistogram()
{
    const auto document = viewModel ? viewModel->mainModel() : nullptr;
    const auto processor = document ? document->imageProcessor() : nullptr;
    if (!processor || !isViewLoaded() || !view()->isVisible())
        return;
    const auto filter = viewModel->layer();
    const auto before = filter ? pictureBefore(*processor->snapshot(), filter->id()) : nullptr;
    if (!before)
        return;
    const auto show = [this, filter](const RenderAnswer& input) {
        if (input.thumbnail && viewModel && viewModel->layer() == filter)
            histogramView->setImage(input.thumbnail);
    };
    processor->render({.picture = before,
                          .wantsImage = false,
                          .wantsThumbnail = true,
                          .lane = RenderLane::Background},
        m_guard(show));
}

void KXCurveEffectViewController::selectCurve(int channel)
{
    m_sourceCurveIndex = channel;
    for (KXButton* button : {rgbButton, redButton, greenButton, blueButton})
        button->setChecked(false);
    std::array{rgbButton, redButton, greenButton, blueButton}[channel]->setChecked(true);
    histogramView->setType(KXHistogramView::Type(channel));
    curveView->curveColor = kColors[channel];
    if (viewModel)
        validateSourceCurve();
}

void KXCurveEffectViewController::validateSourceCurve()
{
    const auto effect = viewModel->effect();
    if (!effect)
        return;
    curveView->additionalCurves.clear();
    for (int channel = 0; channel < int(effect->parameters().size()); ++channel) {
        const auto& parameter = effect->parameters()[channel];
        const auto curve = KXToneCurve::curveWithOptionalData(
            parameter->optionalData(), parameter->optionalDataType());
        if (channel == m_sourceCurveIndex)
            curveView->setToneCurve(curve);
        else
            curveView->additionalCurves.push_back({curve, kColors[channel]});
    }
}

void KXCurveEffectViewController::effectViewModelEffectParameterDidChange(
    KXEffectViewModel*, std::shared_ptr<KXEffectParameter>)
{
    if (!m_isWriting && isViewLoaded())
        validateSourceCurve();
}

// ---- from the hand to the effect

void KXCurveEffectViewController::curveChanged()
{
    const auto effect = viewModel ? viewModel->effect() : nullptr;
    if (!effect)
        return;
    KXEffectParameter& parameter = *effect->parameters()[m_sourceCurveIndex];
    m_gesture.willChange(parameter, "Curves", curveView->isPressed());
    m_isWriting = true; // the curve stays as it is drawn
    parameter.setInContinuousChange(true);
    parameter.setOptionalData(curveView->toneCurve().optionalData(), DataType::ToneCurve);
    parameter.setInContinuousChange(false);
    m_isWriting = false;
}
