#include "tools/touchControls.h"

#include "commands/KXUIReaction.h"
#include "commands/KXUIValidator.h"
#include "controls/KXButton.h"
#include "controls/formControls.h"
#include "document/KXDocument.h"
#include "resources/KXSLocalization.h"
#include "sliders/KXSSliderView.h"
#include "tables/commands.h"
#include "theme/theme.h"
#include "tools/BrushValue.h"

static constexpr int heightForFinger = 44, leastWidth = 76, sliderWidth = 260;

static KXButton* makeButton(
    const QString& title, const char* picture, KXButton* button = new KXButton)
{
    button->setObjectName(title);
    button->setText(localized(title));
    button->setPictogram(picture);
    button->setFont(kitFont(13));
    button->setIconSize({20, 20});
    button->setFocusPolicy(Qt::NoFocus); // keys stay with the picture
    button->setFixedSize(std::max(leastWidth, button->sizeHint().width()), heightForFinger);
    return button;
}

// A drag may end after its document.
static auto whileItLives(KXDocument& document, std::function<void(KXDocument&)> action)
{
    return [weak = document.weak_from_this(), action = std::move(action)] {
        if (const auto alive = weak.lock())
            action(*alive);
    };
}

// ---- buttons

TouchItem touch::gap()
{
    return [](KXDocument&) { return TouchControl(); };
}

TouchItem touch::command(
    const QString& title, const char* picture, KXUIMark mark, std::function<bool(KXDocument&)> isOn)
{
    return [=](KXDocument& document) {
        KXButton* button = makeButton(title, picture);
        button->setCheckable(isOn || commandWithMark(mark).canBeOn());
        const auto update = [=](KXDocument& shown) {
            button->setEnabled(KXUIValidator(shown).enabledMark(mark));
            button->setChecked(isOn ? isOn(shown) : KXUIValidator(shown).stateMark(mark));
        };
        QObject::connect(button, &QAbstractButton::clicked, button,
            whileItLives(document, [=](KXDocument& shown) {
                KXUIReaction(shown).reactionMark(mark);
                update(shown); // the click has turned it over, whatever became of it
            }));
        return TouchControl{button, update};
    };
}

TouchItem touch::reset() { return command("Reset", "btn_reset", KXUIIdResetReaction); }

TouchItem touch::done()
{
    return [](KXDocument& document) {
        const TouchControl control = command("Done", "btn_apply", KXUIIdEnterReaction)(document);
        static_cast<KXButton*>(control.view)->setDefault(true);
        return control;
    };
}

namespace {

// Hidden while it is pressed, it hears of no release.
class HeldButton : public KXButton {
protected:
    void hideEvent(QHideEvent* event) override
    {
        KXButton::hideEvent(event);
        if (!isDown())
            return;
        setDown(false);
        Q_EMIT released();
    }
};

} // namespace

TouchItem touch::held(
    const QString& title, const char* picture, KXUIMark pressed, KXUIMark released)
{
    return [=](KXDocument& document) {
        KXButton* button = makeButton(title, picture, new HeldButton);
        const auto send = [&](KXUIMark mark) {
            return whileItLives(
                document, [mark](KXDocument& shown) { KXUIReaction(shown).reactionMark(mark); });
        };
        QObject::connect(button, &QAbstractButton::pressed, button, send(pressed));
        QObject::connect(button, &QAbstractButton::released, button, send(released));
        return TouchControl{button, [=](KXDocument& shown) {
                                button->setEnabled(KXUIValidator(shown).enabledMark(pressed));
                            }};
    };
}

TouchItem touch::button(const QString& title, const char* picture,
    std::function<void(KXDocument&)> press, std::function<bool(KXDocument&)> isOn)
{
    return [=](KXDocument& document) {
        KXButton* button = makeButton(title, picture);
        button->setCheckable(bool(isOn));
        const auto update = [=](KXDocument& shown) { button->setChecked(isOn && isOn(shown)); };
        QObject::connect(button, &QAbstractButton::clicked, button,
            whileItLives(document, [=](KXDocument& shown) {
                press(shown);
                update(shown); // the one that was on stays on
            }));
        return TouchControl{button, update};
    };
}

// ---- the brush

static KXBaseSettings* brushOf(KXDocument& document) // null as soon as the tool has ended
{
    return dynamic_cast<KXBaseSettings*>(document.appState()->brushInUse());
}

TouchItem touch::sizeOfBrush()
{
    return [](KXDocument& document) {
        auto* view = new QWidget;
        view->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred); // the title stays near
        auto* row = new QHBoxLayout(view);
        row->setContentsMargins(theme().margin, 0, 0, 0);
        row->setSpacing(theme().margin);
        row->addWidget(secondaryLabel(localized(brushSize.title)));

        auto* slider = new KXSSliderView;
        row->addWidget(slider);
        slider->setObjectName(brushSize.title);
        slider->setAccessibleName(localized(brushSize.title));
        slider->setFixedSize(sliderWidth, heightForFinger);
        slider->setFocusPolicy(Qt::NoFocus);
        slider->setShowsKnobOnMouseOver(false);
        const SliderValues radius = brushOf(document)->radiusValues();
        slider->setMinimumValue(brushSize.unit * radius.min);
        slider->setMaximumValue(brushSize.unit * radius.max);
        slider->setDefaultValue(brushSize.unit * radius.def);
        slider->setFillFromValue(slider->minimumValue());
        slider->sliderDidChangeValueBlock = [weak = document.weak_from_this()](double size) {
            const auto alive = weak.lock();
            if (KXBaseSettings* brush = alive ? brushOf(*alive) : nullptr)
                brushSize.change(*brush, size);
        };
        return TouchControl{view, [=](KXDocument& shown) {
                                if (const KXBaseSettings* brush = brushOf(shown))
                                    slider->setValue(brushSize.shownOf(*brush));
                            }};
    };
}
