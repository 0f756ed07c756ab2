#include "tools/erase/KXEraseModeOptionSegment.h"

#include "controls/formControls.h"
#include "document/KXDocument.h"
#include "notifications/names.h"
#include "resources/KXSLocalization.h"
#include "tools/BrushValueView.h"
#include "tools/KXPolygonView.h"

static constexpr BrushValue markerSize = [] {
    BrushValue size = brushSize;
    size.values = kKXEraseBrushSizeValues;
    return size;
}();

KXEraseSettings& KXEraseModeOptionSegment::settings() const
{
    return *mainModel->appState()->settings<KXEraseSettings>();
}

std::vector<KXNotificationObserver> KXEraseModeOptionSegment::notificationObserversForMainModel()
{
    std::vector<KXNotificationObserver> observers;
    for (const char* name :
        {KXCursorDidChangeNotification, kKXEraseSettingsModeDidChangeNotification,
            kKXEraseSettingsHandModeDidChangeNotification})
        observers.push_back({name, &settings(), [this] { update(); }});
    return observers;
}

void KXEraseModeOptionSegment::addControls(QHBoxLayout* row)
{
    using Settings = KXEraseSettings;
    QHBoxLayout* modes = addGroup(row);
    const auto add = [&](KXButton*& button, const char* name, const char* picture,
                         const char* title, Settings::DrawMode mode) {
        addButton(modes, button, name, localized(title), [this, mode] { chooseMode(mode); });
        button->setPictogram(picture);
    };
    add(brushButton, "brushButton", "btn_brush", "Mark", Settings::Brush);
    add(eraseButton, "eraseButton", "btn_erase", "Take Marks Away (hold Ctrl or Alt)",
        Settings::EraseBrush);
    add(poligonButton, "poligonButton", "poly_lasso_cursor", "Mark by Lasso", Settings::Polygon);

    size = new BrushValueView(markerSize, settings());
    addAutohideGroup(row)->addWidget(size);

    QHBoxLayout* marks = addGroup(row);
    const auto addAction = [&](QPushButton*& button, const char* name, const char* title,
                               const char* toolTip, void (Settings::*action)()) {
        button = formButton(localized(title));
        button->setObjectName(name);
        button->setToolTip(localized(toolTip));
        marks->addWidget(button);
        QObject::connect(
            button, &QPushButton::clicked, button, [this, action] { (settings().*action)(); });
    };
    addAction(eraseMarkedButton, "eraseMarkedButton", "Erase", "Takes out what is marked",
        &Settings::erase);
    addAction(clearButton, "clearButton", "Clear", "Takes all marks away", &Settings::clear);
    update();
}

void KXEraseModeOptionSegment::viewDidLoad()
{
    ToolStrip::viewDidLoad();
    for (QWidget* button : std::initializer_list<QWidget*>{
             brushButton, eraseButton, poligonButton, resetButton, cancelButton, applyButton})
        KXPolygonView::addWayOut(button);
}

// A second click on either brush changes to the other one.
void KXEraseModeOptionSegment::chooseMode(KXEraseSettings::DrawMode mode)
{
    const bool isBrush = mode != KXEraseSettings::Polygon;
    const auto other
        = mode == KXEraseSettings::Brush ? KXEraseSettings::EraseBrush : KXEraseSettings::Brush;
    settings().setDrawMode(isBrush && settings().drawMode() == mode ? other : mode);
    update(); // the button that was on stays on
}

void KXEraseModeOptionSegment::update()
{
    if (!size)
        return;
    const auto show = [&](KXButton* button, KXEraseSettings::DrawMode mode) {
        button->setChecked(settings().shownMode() == mode);
    };
    show(brushButton, KXEraseSettings::Brush);
    show(eraseButton, KXEraseSettings::EraseBrush);
    show(poligonButton, KXEraseSettings::Polygon);
    size->showValue();
}
