#include "tools/transform/KXTransformModeViewController.h"

#include "document/KXDocument.h"
#include "resources/KXSLocalization.h"

KXTransformSettings& KXTransformModeViewController::settings() const
{
    return *mainModel->appState()->settings<KXTransformSettings>();
}

std::vector<KXNotificationObserver>
KXTransformModeViewController::notificationObserversForMainModel()
{
    return {{KXTransformSettingsDidChangeNotification, &settings(), [this] { update(); }}};
}

void KXTransformModeViewController::addControls(QHBoxLayout* row)
{
    addTitle(row, layerLabel, "layerLabel", {});
    layerLabel->setTextFormat(Qt::PlainText); // as somebody has typed it
    addSizeFields(row, [this](Qt::Orientation side, double pixels) {
        settings().change("Resize", [=, this](TransformFrame& frame) {
            frame.setSide(side, pixels, settings().isLocked());
        });
    });
    addButton(addGroup(row), lockButton, "lockButton", localized("Keep the Ratio"),
        [this] { settings().setLocked(lockButton->isChecked()); });
    lockButton->setPictogram("crop_unlock");
    lockButton->setPushedPictogram("crop_lock");

    const auto turn = [this](double degrees, bool isDrag) {
        if (!settings().frame())
            return;
        TransformFrame frame = *settings().frame();
        frame.setAngle(degrees);
        settings().drag(frame, "Rotate", isDrag, AngleView::textOfAngle(frame.angle()));
    };
    row = addAutohideGroup(row, 1);
    angleView = addAngleView(row, 180, turn, [this] { settings().endDrag(); });
    addTurns(addAutohideGroup(row));
}

void KXTransformModeViewController::addTurns(QHBoxLayout* row)
{
    QHBoxLayout* group = addGroup(row);
    const auto add = [&](KXButton*& button, const char* name, const char* picture,
                         const char* title, auto turn) {
        addAction(group, button, name, picture, localized(title),
            [=, this] { settings().change(title, turn); });
    };
    add(rotateButton, "rotateButton", "crop_rotate", "Rotate Left",
        [](TransformFrame& frame) { frame.turnLeft(); });
    add(flipHorButton, "flipHorButton", "crop_flip_horizontal", "Flip Horizontal",
        [](TransformFrame& frame) { frame.flip(Qt::Horizontal); });
    add(flipVertButton, "flipVertButton", "crop_flip_vertical", "Flip Vertical",
        [](TransformFrame& frame) { frame.flip(Qt::Vertical); });
}

void KXTransformModeViewController::update()
{
    const auto& frame = settings().frame();
    if (!frame || !isViewLoaded())
        return;
    constexpr int mostWidth = 120;
    const QString name = settings().layerName();
    layerLabel->setText(layerLabel->fontMetrics().elidedText(name, Qt::ElideRight, mostWidth));
    layerLabel->setToolTip(localized("Transforms the layer “%1”").arg(name.toHtmlEscaped()));
    constexpr double most = TransformFrame::largestSide;
    showSize(frame->size(), TransformFrame::leastSide, {most, most});
    lockButton->setChecked(settings().isLocked());
    angleView->showAngle(frame->angle());
}
