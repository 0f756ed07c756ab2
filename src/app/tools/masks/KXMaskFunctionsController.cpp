#include "tools/masks/KXMaskFunctionsController.h"

#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"

#include <QClipboard>
#include <QGuiApplication>

// ---- the view

QWidget* KXMaskFunctionsController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    const int margin = theme().margin;
    rows->setContentsMargins(margin, margin, margin, margin);
    rows->setSpacing(theme().spacing);

    addSlider(rows, sliderViewDensity, "sliderViewDensity", maskDensity);
    addSlider(rows, sliderViewFeather, "sliderViewFeather", maskFeather);

    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(4);
    rows->addLayout(buttons);
    addCommand(buttons, btnFill, "btnFill", KXUIIdMaskFill);
    addCommand(buttons, btnInvert, "btnInvert", KXUIIdMaskInvert);
    addCommand(buttons, btnCopy, "btnCopy", KXUIIdMaskCopy);
    addCommand(buttons, btnPaste, "btnPaste", KXUIIdMaskPaste);
    QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, view,
        [this] { validateButtons(); });
    return view;
}

void KXMaskFunctionsController::addCommand(
    QLayout* row, KXButton*& button, const char* name, KXUIMark mark)
{
    addOutlet(row, button, name);
    button->setText(KXUIValidator(*mainModel).titleMark(mark));
    button->setToolTip(KXUIValidator(*mainModel).toolTipMark(mark));
    QObject::connect(button, &QAbstractButton::clicked, button, [this, mark] {
        KXUIReaction(*mainModel).reactionMark(mark, QVariant::fromValue(m_layer));
    });
    m_commands.push_back({button, mark});
}

void KXMaskFunctionsController::addSlider(
    QLayout* rows, KXVeltrixSliderView*& slider, const char* name, const MaskValue& value)
{
    addOutlet(rows, slider, name);
    slider->setTitleString(value.title);
    slider->setToolTip(localized(value.toolTip));
    slider->setNumberFormatter({.multiplier = value.multiplier});
    slider->sliderDidChangeValueBlock = [=, this, moved = slider](double shown) {
        if (m_layer)
            value.change(*m_layer, shown, m_gesture, moved->state() == KXSSliderView::Moving);
    };
    slider->sliderDidEndChangingValueBlock = [this] { m_gesture.end(); };
    m_showValues.push_back(
        [=, this, shown = slider] { shown->setValue(m_layer ? value.shownOf(*m_layer) : 0); });
}

// ---- the mask

std::vector<KXNotificationObserver> KXMaskFunctionsController::notificationObserversForMainModel()
{
    return {{kKXImageProcessorEditedLayerDidChange, mainModel->imageProcessor(), [this] {
                 if (isViewLoaded())
                     takeLayer();
             }}};
}

void KXMaskFunctionsController::takeLayer()
{
    m_layer = mainModel->imageProcessor()->editedLayer();
    m_maskObservers.clear();
    if (m_layer)
        m_maskObservers.add(
            kKXLayerMaskDidChangeNotification, m_layer->mask(), [this] { showMask(); });
    showMask();
}

void KXMaskFunctionsController::showMask()
{
    for (const auto& showValue : m_showValues)
        showValue();
    validateButtons();
}

void KXMaskFunctionsController::validateButtons()
{
    for (const auto& [button, mark] : m_commands)
        button->setEnabled(
            m_layer && KXUIValidator(*mainModel).enabledMark(mark, QVariant::fromValue(m_layer)));
}
