#include "tools/ToolStrip.h"

#include "commands/KXUIReaction.h"
#include "commands/toolCommands.h"
#include "controls/formControls.h"
#include "resources/KXSLocalization.h"
#include "text/KXUnsignedIntegerFormatter.h"
#include "theme/theme.h"

// Its controls keep their widths, so that groups without room go whole.
static void refuseToShrink(const QWidget& strip)
{
    for (auto* control : strip.findChildren<QWidget*>()) {
        QSizePolicy policy = control->sizePolicy();
        policy.setHorizontalPolicy(
            QSizePolicy::Policy(policy.horizontalPolicy() & ~QSizePolicy::ShrinkFlag));
        if (!control->layout())
            control->setSizePolicy(policy);
    }
}

QWidget* ToolStrip::makeView()
{
    auto* view = new QWidget;
    auto* row = new QHBoxLayout(view);
    row->setContentsMargins({});
    row->setSpacing(theme().spacing);
    addControls(row);
    row->addStretch();
    addWaysOut(row);
    refuseToShrink(*view);
    return view;
}

void ToolStrip::addWaysOut(QHBoxLayout* row)
{
    const auto add = [&](QPushButton*& button, const char* name, const char* title,
                         const QString& toolTip, auto action) {
        button = formButton(localized(title));
        button->setObjectName(name);
        button->setToolTip(toolTip);
        button->setFixedWidth( // less than in dialogs, because the picture can be narrow
            std::max(64, 24 + button->fontMetrics().horizontalAdvance(button->text())));
        row->addWidget(button);
        QObject::connect(button, &QPushButton::clicked, button, action);
    };
    if (hasReset())
        add(resetButton, "resetButton", "Reset", toolTipOfReset(!hasCancel()),
            [this] { KXUIReaction(*mainModel).reactionMark(KXUIIdResetReaction); });
    if (hasCancel())
        add(cancelButton, "cancelButton", "Cancel",
            localized("Leaves the tool without its changes"),
            [this] { mainModel->appState()->onSubbarApplyOrCancel(false); });
    add(applyButton, "applyButton", "Done", toolTipOfDone(endsByEscape()),
        [this] { KXUIReaction(*mainModel).reactionMark(KXUIIdEnterReaction); });
    applyButton->setDefault(true);
}

void ToolStrip::addTitle(QHBoxLayout* row, QLabel*& label, const char* name, const QString& title)
{
    addOutlet(row, label, name);
    label->setFont(kitFont(11, QFont::DemiBold));
    label->setContentsMargins(4, 0, theme().margin, 0);
    label->setText(title);
}

QHBoxLayout* ToolStrip::addGroup(QHBoxLayout* row)
{
    auto* group = new QHBoxLayout;
    group->setSpacing(2);
    row->addLayout(group);
    return group;
}

KXButton* ToolStrip::addButton(QHBoxLayout* group, KXButton*& button, const char* name,
    const QString& toolTip, std::function<void()> action)
{
    addOutlet(group, button, name);
    button->setFlat(true);
    button->setCheckable(true); // pushed while it is on, or while what it opens is there
    button->setToolTip(toolTip);
    QObject::connect(button, &QAbstractButton::clicked, button, std::move(action));
    return button;
}

KXButton* ToolStrip::addAction(QHBoxLayout* group, KXButton*& button, const char* name,
    const char* picture, const QString& toolTip, std::function<void()> action)
{
    addButton(group, button, name, toolTip, std::move(action));
    button->setCheckable(false);
    button->setPictogram(picture);
    return button;
}

void ToolStrip::addSizeFields(
    QHBoxLayout* row, const std::function<void(Qt::Orientation side, double pixels)>& change)
{
    const auto add = [&](KXEditableTextField*& field, const char* name, const char* letter,
                         const char* title, Qt::Orientation side) {
        QHBoxLayout* group = addGroup(row);
        group->addWidget(secondaryLabel(localized(letter)));
        addOutlet(group, field, name);
        field->setAccessibleName(localized(title));
        field->setToolTip(localized(title));
        field->setFixedWidth(52);
        field->setValidator(new KXUnsignedIntegerFormatter(field));
        field->didEndEditing = [this, change, side](const QString& text) {
            const double pixels = text.toDouble();
            const double shown
                = side == Qt::Horizontal ? m_shownSize.width() : m_shownSize.height();
            if (mainModel && pixels != shown) // without a document the typing has ended with it
                change(side, pixels);
        };
    };
    add(widthTextField, "widthTextField", "W:", "Width", Qt::Horizontal);
    add(heightTextField, "heightTextField", "H:", "Height", Qt::Vertical);
}

void ToolStrip::showSize(QSizeF size, double least, QSizeF most)
{
    const auto show = [least](KXEditableTextField& field, double side, double largest) {
        auto& limits = static_cast<KXUnsignedIntegerFormatter&>(*field.findChild<QValidator*>());
        limits.minValue = limits.defaultValue = qint64(least);
        limits.maximumValue = qint64(largest);
        field.setText(QString::number(std::round(side)));
    };
    show(*widthTextField, size.width(), most.width());
    show(*heightTextField, size.height(), most.height());
    m_shownSize = {std::round(size.width()), std::round(size.height())};
}

// A document that ends takes what is dragged along: then there is nothing to change.
AngleView* ToolStrip::addAngleView(QHBoxLayout* row, double largestAngle,
    const std::function<void(double degrees, bool isDrag)>& change,
    const std::function<void()>& endChange)
{
    auto* angle = new AngleView(largestAngle);
    angle->didChange = [=, this](double degrees, bool isDrag) {
        if (mainModel)
            change(degrees, isDrag);
    };
    angle->didEndChanging = [=, this] {
        if (mainModel)
            endChange();
    };
    row->addWidget(angle, 1);
    return angle;
}
