#include "tools/masks/maskMenus.h"

#include "canvas/KXImageView.h"
#include "commands/KXUIReaction.h"
#include "commands/commandItems.h"
#include "resources/KXSLocalization.h"
#include "sliders/KXMenuItemSlider.h"
#include "tools/BrushValue.h"
#include "tools/masks/MaskValue.h"
#include "tools/masks/maskCommands.h"

#include <QAbstractButton>
#include <QMouseEvent>

using Brush = KXBaseSettings;
using Document = std::shared_ptr<KXDocument>;
using Menu = std::shared_ptr<KXSuperMenu>;

// ---- masks

static Menu maskMenu(const Document& document, const std::shared_ptr<KXLayer>& layer, bool canShow)
{
    auto menu = KXSuperMenu::menu(applicationStyle());
    const auto add = [&](std::initializer_list<KXUIMark> marks) {
        addCommands(*menu, marks, whileItLives(document), QVariant::fromValue(layer));
    };
    add({KXUIIdMaskFill, KXUIIdMaskInvert, KXUIIdMaskClear, KXUIIdNotFound, KXUIIdMaskCopy,
        KXUIIdMaskPaste});
    if (canShow)
        add({KXUIIdNotFound, KXUIIdMaskShow});
    return menu;
}

Menu maskMenuForLayer(const Document& document, const std::shared_ptr<KXLayer>& layer)
{
    return maskMenu(document, layer, !layer->parent());
}

static KXMenuItemSlider* maskSlider(const MaskValue& value, const std::shared_ptr<KXLayer>& layer)
{
    auto* slider = new KXMenuItemSlider(localized(value.title));
    slider->setToolTip(localized(value.toolTip));
    slider->numberFormatter.multiplier = value.multiplier;
    const auto gesture = std::make_shared<HistoryGesture>();
    slider->updateValueBlock = [=] { slider->sliderValue = value.shownOf(*layer); };
    slider->didChangeBlock = [=](double shown) -> std::optional<QCursor> {
        value.change(*layer, shown, *gesture, true);
        return {};
    };
    slider->didEndChangingBlock = [=] { gesture->end(); };
    return slider;
}

Menu maskMenuForSubbar(const Document& document)
{
    const auto layer = layerOfMask(*document);
    const Menu menu = maskMenu(document, layer, true);
    if (document->appState()->currentMode() != KXModeBrush)
        return menu;
    menu->addItem(KXSuperMenuItem::separatorItem());
    menu->addItem(maskSlider(maskDensity, layer));
    menu->addItem(maskSlider(maskFeather, layer));
    return menu;
}

// ---- brushes

// Clone and stamp paint with such a brush, too.
static Brush* brushInUse(KXDocument& document)
{
    return dynamic_cast<Brush*>(document.appState()->brushInUse());
}

static void addBrushSlider(KXSuperMenu& menu, Brush& brush, const BrushValue& value)
{
    auto* slider = new KXMenuItemSlider(localized(value.title));
    const auto& [min, max, def] = value.values;
    slider->sliderParam = {double(min), double(max), double(def)};
    slider->updateValueBlock = [=, &brush] { slider->sliderValue = value.shownOf(brush); };
    slider->didChangeBlock = [=, &brush](double shown) {
        (brush.*value.set)(shown / value.unit);
        return value.set == &Brush::setOpacity // the rings don't show it
            ? QCursor(Qt::ArrowCursor)
            : brush.currentBrushCursorInAdjustMode(true);
    };
    menu.addItem(slider);
}

// The menu stays open, so that both can be chosen at once.
static KXSuperMenuItem* penItem(KXUIMark mark, const MenuDocument& document)
{
    auto* item = commandItem(mark, document);
    item->multiClickable = true;
    item->action = [choose = item->action](KXSuperMenuItem* chosen) {
        choose(chosen);
        chosen->validate(chosen);
    };
    return item;
}

Menu brushMenu(const Document& document)
{
    auto menu = KXSuperMenu::menu(applicationToolBarStyle());
    menu->addItem(KXAppStyleMenuItem::itemWithTitle(localized("BRUSH SETTINGS")));
    if (Brush* brush = brushInUse(*document)) {
        for (const BrushValue& value : {brushSize, brushSoftness, brushOpacity})
            addBrushSlider(*menu, *brush, value);
    }
    menu->addItem(KXSuperMenuItem::separatorItem());
    menu->addItem(KXAppStyleMenuItem::itemWithTitle(localized("PEN PRESSURE")));
    for (const KXUIMark mark : {KXUIIdPenAdjustRadius, KXUIIdPenAdjustOpacity})
        menu->addItem(penItem(mark, whileItLives(document)));
    menu->closeCallback = [document] {}; // its settings are the document's
    return menu;
}

static Reaction switchPen(bool (Brush::*isOn)() const, void (Brush::*setOn)(bool))
{
    return [=](KXDocument& document, const QVariant&) {
        if (Brush* brush = brushInUse(document))
            (brush->*setOn)(!(brush->*isOn)());
    };
}

static std::function<bool(KXDocument&)> isPenOn(bool (Brush::*isOn)() const)
{
    return [=](KXDocument& document) {
        const Brush* brush = brushInUse(document);
        return brush && (brush->*isOn)();
    };
}

// ---- where they open

// Below a button, which is pushed until the menu closes.
static Reaction showBelowButton(Menu (*make)(const Document&))
{
    return [=](KXDocument& document, const QVariant& object) {
        const QPointer button = dynamic_cast<QAbstractButton*>(object.value<QWidget*>());
        if (!button)
            return;
        const Menu menu = make(document.shared_from_this());
        menu->settings.senderPosition = 2;
        menu->closeCallback = [button, close = menu->closeCallback] {
            if (close)
                close();
            if (button)
                button->setChecked(false);
        };
        menu->show(button);
    };
}

static void showBrushMenuAtPointer(KXDocument& document, const QVariant& canvas)
{
    auto* view = canvas.value<QWidget*>();
    if (!view)
        return;
    const QPointF place = QCursor::pos();
    const QMouseEvent press(QEvent::MouseButtonPress, view->mapFromGlobal(place), place,
        Qt::RightButton, Qt::RightButton, {});
    brushMenu(document.shared_from_this())->show(view, &press);
}

bool openBrushMenu(const Canvas& canvas, const KXMouseEvent& press)
{
    if (!canvas.view.frameForImageVisiblePart().contains(press.location))
        return false;
    KXUIReaction(*canvas.document)
        .reactionMark(KXUIIdBrushContextMenu, QVariant::fromValue<QWidget*>(&canvas.view));
    return true;
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdMaskSubbarMenu), .reaction = showBelowButton(maskMenuForSubbar),
        .isPossible = canHaveMask},
    {COMMAND(KXUIIdBrushSubbarMenu), .reaction = showBelowButton(brushMenu)},
    {COMMAND(KXUIIdBrushContextMenu), .reaction = showBrushMenuAtPointer},
    {COMMAND(KXUIIdPenAdjustRadius), .title = "Radius",
        .reaction = switchPen(&Brush::penAdjustRadius, &Brush::setPenAdjustRadius),
        .isOn = isPenOn(&Brush::penAdjustRadius)},
    {COMMAND(KXUIIdPenAdjustOpacity), .title = "Opacity",
        .reaction = switchPen(&Brush::penAdjustOpacity, &Brush::setPenAdjustOpacity),
        .isOn = isPenOn(&Brush::penAdjustOpacity)},
});
