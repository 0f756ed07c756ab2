#include "controls/formControls.h"

#include "theme/theme.h"

#include <QRegularExpressionValidator>

static constexpr int titleWidth = 110; // the same in all groups, so that their controls line up

QPushButton* formButton(const QString& title)
{
    auto* button = new QPushButton(title);
    button->setFocusPolicy(Qt::TabFocus);
    button->setAutoDefault(false);
    return button;
}

QCheckBox* formCheckBox(const QString& title)
{
    auto* box = new QCheckBox(title);
    box->setFocusPolicy(Qt::TabFocus);
    return box;
}

QComboBox* formPopup(const QStringList& titles)
{
    auto* popup = new QComboBox;
    popup->addItems(titles);
    popup->setFocusPolicy(Qt::TabFocus);
    popup->setMinimumWidth(200);
    return popup;
}

QLineEdit* numberField(const QString& accessibleName)
{
    auto* field = new QLineEdit;
    field->setAccessibleName(accessibleName);
    field->setValidator(
        new QRegularExpressionValidator(QRegularExpression(R"(\d{0,9}([.,]\d*)?)"), field));
    field->setFixedWidth(72);
    return field;
}

QLabel* secondaryLabel(const QString& text)
{
    auto* label = new QLabel(text);
    label->setTextFormat(Qt::PlainText);
    setTextColor(label, theme().secondaryText);
    return label;
}

QWidget* inOneRow(const QList<QWidget*>& views)
{
    auto* row = new QWidget;
    auto* columns = new QHBoxLayout(row);
    columns->setContentsMargins({});
    columns->setSpacing(theme().spacing);
    for (QWidget* view : views)
        columns->addWidget(view);
    columns->addStretch();
    return row;
}

void addFormRow(QFormLayout* group, const QString& title, QWidget* control)
{
    QLabel* label = secondaryLabel(title);
    label->setMinimumWidth(titleWidth);
    if (!title.isEmpty())
        label->setBuddy(control); // names it for screen readers
    group->addRow(label, control);
}

void setTextColor(QWidget* view, const QColor& color)
{
    QPalette colors = view->palette();
    colors.setColor(QPalette::Active, view->foregroundRole(), color);
    colors.setColor(QPalette::Inactive, view->foregroundRole(), color);
    view->setPalette(colors);
}
