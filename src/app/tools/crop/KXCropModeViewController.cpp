#include "tools/crop/KXCropModeViewController.h"

#include "menus/keyText.h"
#include "resources/KXSLocalization.h"
#include "tables/commands.h"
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
    addSizeFields(row, [this](Qt::Orientation side, double pixels) {
        settings().change([=](CropFrame& frame) {
            QSizeF size = frame.size();
            (side == Qt::Horizontal ? size.rwidth() : size.rheight()) = pixels;
            frame.setSize(size);
        });
    });
    addRatio(row);
    row = addAutohideGroup(row, 1);
    addAngle(row);
    row = addAutohideGroup(row);
    addGuides(row);
    addTurns(addAutohideGroup(row));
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
    lockButton->setPictogram("crop_unlock");
    lockButton->setPushedPictogram("crop_lock");
    addButton(group, btnRatio, "btnRatio", localized("Ratio"), [this] { openRatioMenu(); });
    btnRatio->setPictogramPosition(KXButton::Right);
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

void KXCropModeViewController::addAngle(QHBoxLayout* row)
{
    const auto turn = [this](double degrees, bool) {
        settings().change([=](CropFrame& frame) {
            frame.setTurning(true);
            frame.setAngle(degrees * degree);
        });
    };
    angleView = addAngleView(row, 45, turn,
        [this] { settings().change([](CropFrame& frame) { frame.setTurning(false); }); });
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
                         const QString& toolTip, Turn turn) {
        addAction(group, button, name, picture, toolTip,
            [=, this] { mainModel->imageProcessor()->rotateFlip(turn); });
    };
    add(rotateButton, "rotateButton", "crop_rotate",
        QString("%1 (%2)").arg(localized("Rotate Left"), textOfKey(control('['))), Turn::Left);
    add(flipHorButton, "flipHorButton", "crop_flip_horizontal", localized("Flip Horizontal"),
        Turn::FlipHorizontal);
    add(flipVertButton, "flipVertButton", "crop_flip_vertical", localized("Flip Vertical"),
        Turn::FlipVertical);
}

// ---- the frame

void KXCropModeViewController::update()
{
    const auto& frame = settings().frame();
    if (!frame || !isViewLoaded())
        return;
    showSize(frame->size(), CropFrame::leastSide, frame->photographSize());

    const QSizeF ratio = frame->aspectRatio();
    lockButton->setChecked(ratio != KXAspectRatioFreeform);
    btnRatio->setText(ratioButtonTitleForAspectRatio(ratio));
    btnRatio->setPictogram(isFacebookAspectRatio(ratio) ? "crop_fb" : "subbar_arrow_down");
    angleView->showAngle(frame->angle() / degree);
    (frame->crop().guidesType() == 1 ? goldenRationButton : ruleOfThirdsButton)->setChecked(true);
}
