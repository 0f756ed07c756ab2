#include "filters/KXAdjustListHeaderController.h"

#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "tools/masks/KXBrushToolSelectionController.h"
#include "views/KXAbstractBackgroundView.h"

#include <QHelpEvent>
#include <QLabel>

static constexpr int kHeight = 30;
static constexpr int kInsetOfButton = 6; // its pictogram stands at the common margin

namespace {

// What stands beside the name may leave it little room. The tool tip has all of a cut one.
class FilterHead : public KXAbstractBackgroundView {
public:
    const KXButton* name = nullptr;

protected:
    bool event(QEvent* event) override
    {
        if (event->type() == QEvent::ToolTip) {
            const QPoint pointer = static_cast<QHelpEvent*>(event)->pos();
            const bool isOverCutName = name->isTextCut() && name->geometry().contains(pointer);
            setToolTip(isOverCutName ? name->text() : QString());
        }
        return KXAbstractBackgroundView::event(event);
    }
};

}

QWidget* KXAdjustListHeaderController::makeView()
{
    auto* view = new FilterHead;
    view->setFixedHeight(kHeight);
    auto* columns = new QHBoxLayout(view);
    const int side = theme().margin - kInsetOfButton;
    columns->setContentsMargins(side, 0, side, 0);
    columns->setSpacing(2);
    addButton(columns, nameButton, "nameButton");
    view->name = nameButton;
    nameButton->setAttribute(Qt::WA_TransparentForMouseEvents);
    nameButton->setFont(kitFont(12, QFont::DemiBold));
    columns->addWidget(m_maskPreviewController.view());
    addOutlet(columns, blendLabel, "blendLabel");
    blendLabel->setFont(kitFont());
    columns->addStretch();
    addButton(columns, brushButton, "brushButton");
    addButton(columns, resetButton, "resetButton");
    addButton(columns, btnEnable, "btnEnable");
    return view;
}

KXButton* KXAdjustListHeaderController::addButton(
    QLayout* columns, KXButton*& button, const char* name)
{
    addOutlet(columns, button, name);
    button->setFlat(true);
    button->setFocusPolicy(Qt::NoFocus); // the keyboard leads from row to row
    return button;
}

void KXAdjustListHeaderController::configureUI()
{
    KXBrushToolSelectionController::prepareBrushButton(brushButton,
        [this] { return std::pair(viewModel->model->mainModel(), viewModel->model->layer()); });
    resetButton->setPictogram("btn_reset");
    resetButton->setToolTip(localized("Reset"));
    btnEnable->setPictogram("layer_off");
    btnEnable->setPushedPictogram("layer_on");
    btnEnable->setPushedFontColor(theme().text);
    btnEnable->setCheckable(true);
    const auto connect = [this](KXButton* button, void (KXFilterModel::*action)()) {
        QObject::connect(button, &QAbstractButton::clicked, button,
            [this, action] { (viewModel->model.get()->*action)(); });
    };
    connect(resetButton, &KXFilterModel::resetFilter);
    connect(btnEnable, &KXFilterModel::switchEnable);
}

bool KXAdjustListHeaderController::showMaskMenu(const QMouseEvent* press)
{
    return m_maskPreviewController.showMenu(press);
}

void KXAdjustListHeaderController::reloadUI()
{
    const KXFilterModel& filter = *viewModel->model;
    const bool isEnabled = filter.layerEnabled();
    static_cast<KXAbstractBackgroundView*>(view())->setBackgroundColor(viewModel->isMenuOpen()
            ? theme().selection
            : uiPropertiesColorForKey("KXAdjustListHeaderControllerBackgroundColorKey"));

    nameButton->setText(localized(filter.filterName()));
    nameButton->setAccessibleName(nameButton->text()); // the first name in the row is that of all
    nameButton->setFontColor(filter.changesPicture() ? theme().accent : theme().text);
    nameButton->setPictogram(viewModel->isExpanded() ? "arrowDown" : "arrowRight");
    m_maskPreviewController.setLayer(filter.mainModel(), filter.layer());
    const QString blend = filter.blendName();
    blendLabel->setText(blend.isEmpty() ? QString() : localized(blend));

    // All of them while the mask is drawn, so that the brush stays in its place.
    const bool showsButtons = viewModel->isMouseOver() || filter.isMaskEdited();
    brushButton->setVisible(showsButtons && filter.canDrawMask());
    brushButton->setChecked(filter.isMaskEdited());
    resetButton->setVisible(showsButtons && isEnabled);
    resetButton->setEnabled(filter.canReset());
    btnEnable->setVisible(!filter.isDevelopFilter() && (showsButtons || !isEnabled));
    btnEnable->setChecked(isEnabled);
    btnEnable->setToolTip(localized(isEnabled ? "Switch Off" : "Switch On"));
}
