#include "tools/crop/KXCropModeViewController.h"

#include "commands/commands.h"
#include "controls/formControls.h"
#include "menus/keyText.h"
#include "resources/KXSLocalization.h"
#include "sliders/KXSSliderView.h"
#include "text/KXUnsignedIntegerFormatter.h"
#include "theme/theme.h"
#include "tools/crop/KXCropCustomRatioWindow.h"
#include "tools/crop/cropRatios.h"

#include <QButtonGroup>

#include <numbers>

static constexpr double degree = std::numbers::pi / 180;

KXCropModeSettings& KXCropModeViewController::settings() const
{
    return *mainModel->appState()->settings<KXCropModeSettings>();
}

std::vector<KXNotificationObserver> KXCropModeViewController::notificationObserversForMainModel()
{
    return {{KXCropDescParamDidChangeNotification, &settings(), [this] { update(); }}};
}

void KXCropModeViewController::addControls(QHBoxLayout* row)
{
    addSizeField(row, widthTextField, "widthTextField", localized("Width"), Qt::Horizontal);
    addSizeField(row, heightTextField, "heightTextField", localized("Height"), Qt::Vertical);
    addRatio(row);
    addAngle(row);
    addGuides(row);
    addTurns(row);
}

// ---- size

static double sideOf(QSizeF size, Qt::Orientation side)
{
    return side == Qt::Horizontal ? size.width() : size.height();
}

void KXCropModeViewController::addSizeField(QHBoxLayout* row, KXEditableTextField*& field,
    const char* name, const QString& title, Qt::Orientation side)
{
    QHBoxLayout* group = addGroup(row);
    group->addWidget(secondaryLabel(localized(side == Qt::Horizontal ? "W:" : "H:")));
    addOutlet(group, field, name);
    field->setAccessibleName(title);
    field->setToolTip(title);
    field->setFixedWidth(52);
    field->setValidator(new KXUnsignedIntegerFormatter(field));
    field->didEndEditing = [this, side](const QString& text) {
        if (!mainModel) // the document has ended, and the typing with it
            return;
        settings().change([=](CropFrame& frame) {
            QSizeF size = frame.size();
            (side == Qt::Horizontal ? size.rwidth() : size.rheight()) = text.toDouble();
            if (size != frame.size())
                frame.setSize(size);
        });
    };
}

// ---- ratio

void KXCropModeViewController::addRatio(QHBoxLayout* row)
{
    QHBoxLayout* group = addGroup(row);
    addButton(group, lockButton, "lockButton", localized("Keep the Ratio"), [this] {
        settings().change([this](CropFrame& frame) {
            frame.setAspectRatio(lockButton->isChecked() ? frame.size() : KXAspectRatioFreeform);
        });
    });
    lockButton->setPictogram("crop_lock");
    addButton(group, btnRatio, "btnRatio", localized("Ratio"), [this] { openRatioMenu(); });
    btnRatio->setPictogramPosition(KXButton::Right);
    btnRatio->setIconSize({10, 10});
    btnRatio->setFixedWidth(112); // for every title
}

void KXCropModeViewController::openRatioMenu()
{
    const auto choose = m_guard([this](QSizeF ratio) {
        settings().change([=](CropFrame& frame) { frame.setAspectRatio(ratio); });
    });
    m_ratioMenu = cropRatioMenu(
        settings().frame()->aspectRatio(), choose, m_guard([this] { enterCustomAspectRatio(); }));
    m_ratioMenu->closeCallback = m_guard([this] { btnRatio->setChecked(false); });
    m_ratioMenu->show(btnRatio);
}

void KXCropModeViewController::enterCustomAspectRatio()
{
    auto* window = new KXCropCustomRatioWindow;
    window->callback = m_guard([this](QSizeF ratio) {
        if (const Result<> kept = addCustomRatio(ratio); !kept)
            mainModel->tellNews(kept.error().text);
        settings().change([=](CropFrame& frame) { frame.setAspectRatio(ratio); });
    });
    window->showInWindow(view());
}

// ---- angle

namespace {

class AngleSlider : public KXSSliderView {
protected:
    QString validateStringValue(const QString& text) const override { return text + "°"; }
};

} // namespace

void KXCropModeViewController::addAngle(QHBoxLayout* row)
{
    QHBoxLayout* group = addGroup(row);
    addOutlet(group, angleFineTuneTextField, "angleFineTuneTextField");
    angleFineTuneTextField->setText(localized("Angle"));
    angleFineTuneTextField->setToolTip(localized("Drag to turn the picture a little"));
    angleFineTuneTextField->valueDidChangeHandler = [this](double way) {
        constexpr double degreesForStep = 0.1; // the slider is coarser
        setAngle(settings().frame()->angle() / degree + degreesForStep * way);
    };
    const auto endTurning
        = [this] { settings().change([](CropFrame& frame) { frame.setTurning(false); }); };
    angleFineTuneTextField->valueDidEndChangingHandler = endTurning;

    angleSlider = new AngleSlider;
    angleSlider->setObjectName("angleSlider");
    angleSlider->setAccessibleName(localized("Angle"));
    angleSlider->setMinimumValue(-45);
    angleSlider->setMaximumValue(45);
    angleSlider->setNumberFormatter({.format = "0.00"});
    angleSlider->setKeyboardStep(0.1);
    angleSlider->setMinimumWidth(130);
    angleSlider->setMaximumWidth(320);
    angleSlider->sliderDidChangeValueBlock = [this](double degrees) { setAngle(degrees); };
    angleSlider->sliderDidEndChangingValueBlock = endTurning;
    group->setSpacing(theme().spacing);
    group->addWidget(angleSlider, 1);
    group->addStretch();
    row->setStretchFactor(group, 1);
}

void KXCropModeViewController::setAngle(double degrees)
{
    settings().change([=](CropFrame& frame) {
        frame.setTurning(true);
        frame.setAngle(degrees * degree);
    });
}

// ---- guides, turns

void KXCropModeViewController::addGuides(QHBoxLayout* row)
{
    QHBoxLayout* group = addGroup(row);
    const auto setType = [this](quint64 type) {
        return
            [=, this] { settings().change([=](CropFrame& frame) { frame.setGuidesType(type); }); };
    };
    addButton(
        group, ruleOfThirdsButton, "ruleOfThirdsButton", localized("Rule of Thirds"), setType(0));
    ruleOfThirdsButton->setPictogram("crop_thirds");
    addButton(
        group, goldenRationButton, "goldenRationButton", localized("Golden Ratio"), setType(1));
    goldenRationButton->setPictogram("crop_golden");
    auto* choice = new QButtonGroup(ruleOfThirdsButton); // one of them is always on
    choice->addButton(ruleOfThirdsButton);
    choice->addButton(goldenRationButton);
}

void KXCropModeViewController::addTurns(QHBoxLayout* row)
{
    QHBoxLayout* group = addGroup(row);
    const auto add = [&](KXButton*& button, const char* name, const char* picture,
                         const QString& toolTip, int direction) {
        addButton(group, button, name, toolTip,
            [=, this] { mainModel->imageProcessor()->rotateFlip(direction); });
        button->setCheckable(false);
        button->setPictogram(picture);
    };
    add(rotateButton, "rotateButton", "crop_rotate",
        QString("%1 (%2)").arg(localized("Rotate Left"), textOfKey(control('['))), 0);
    add(flipHorButton, "flipHorButton", "crop_flip_horizontal", localized("Flip Horizontal"), 2);
    add(flipVertButton, "flipVertButton", "crop_flip_vertical", localized("Flip Vertical"), 3);
}

// ---- the frame

void KXCropModeViewController::update()
{
    const auto& frame = settings().frame();
    if (!frame || !isViewLoaded())
        return;
    for (const auto& [field, side] :
        {std::pair(widthTextField, Qt::Horizontal), std::pair(heightTextField, Qt::Vertical)}) {
        auto& limits = static_cast<KXUnsignedIntegerFormatter&>(*field->findChild<QValidator*>());
        limits.minValue = limits.defaultValue = CropFrame::leastSide;
        limits.maximumValue = qint64(sideOf(frame->photographSize(), side));
        field->setText(QString::number(sideOf(frame->size(), side)));
    }

    const QSizeF ratio = frame->aspectRatio();
    lockButton->setChecked(ratio != KXAspectRatioFreeform);
    btnRatio->setText(ratioButtonTitleForAspectRatio(ratio));
    btnRatio->setPictogram(isFacebookAspectRatio(ratio) ? "crop_fb" : "subbar_arrow_down");
    angleSlider->setValue(frame->angle() / degree);
    (frame->crop().guidesType() == 1 ? goldenRationButton : ruleOfThirdsButton)->setChecked(true);
}
