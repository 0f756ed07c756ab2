#include "pages.h"

#include "text/KXEditableTextField.h"
#include "text/KXFineTuneTextField.h"
#include "text/KXPercentFormatter.h"
#include "text/KXUnsignedIntegerFormatter.h"
#include "text/endEditingOnPressOutside.h"
#include "theme/theme.h"

#include <QCoreApplication>
#include <QGridLayout>
#include <QMouseEvent>

static QLabel* caption(const QString& text)
{
    auto* label = new QLabel(text);
    label->setForegroundRole(QPalette::PlaceholderText);
    return label;
}

// A column of controls with what they show beside them.
class Rows : public QWidget {
public:
    Rows()
    {
        m_grid->setContentsMargins({});
        m_grid->setHorizontalSpacing(theme().margin);
        m_grid->setVerticalSpacing(theme().spacing);
        m_grid->setColumnMinimumWidth(0, 90);
        m_grid->setColumnStretch(1, 1);
    }
    void add(const QString& title, QWidget* control)
    {
        m_grid->addWidget(caption(title), m_grid->rowCount(), 0);
        m_grid->addWidget(control, m_grid->rowCount() - 1, 1);
    }

private:
    QGridLayout* m_grid = new QGridLayout(this);
};

static KXEditableTextField* sizeField(const QString& text)
{
    auto* field = new KXEditableTextField;
    auto* formatter = new KXUnsignedIntegerFormatter(field);
    formatter->minValue = 50;
    formatter->maximumValue = 8000;
    field->setValidator(formatter);
    field->setText(text);
    return field;
}

static QWidget* sizes()
{
    auto* rows = new Rows;
    auto* width = sizeField("6000");
    auto* height = sizeField("4000");
    width->nextKeyView = height;
    height->nextKeyView = width;
    auto* quality = new KXEditableTextField;
    quality->setValidator(new KXPercentFormatter(1, 100, quality));
    quality->setText("85%");
    auto* disabled = sizeField("6000");
    disabled->setEnabled(false);
    rows->add("Width", width);
    rows->add("Height", height);
    rows->add("Quality", quality);
    rows->add("Disabled", disabled);
    return rows;
}

static KXEditableTextField* nameField(const QString& text, const char* name = "")
{
    auto* field = new KXEditableTextField;
    field->setObjectName(name);
    field->shouldEndEditing = [](const QString& typed) { return !typed.isEmpty(); };
    field->setDoubleClickToEdit(true);
    field->setText(text);
    return field;
}

static QWidget* names()
{
    auto* rows = new Rows;
    auto* disabled = nameField("Original Image");
    disabled->setEnabled(false);
    rows->add("Short", nameField("Sky", "edited"));
    rows->add("Long", nameField("Evening light over the harbor, second try with a warmer sky"));
    rows->add("Disabled", disabled);
    return rows;
}

static KXFineTuneTextField* fineTune(const QString& format, double value, const char* name = "")
{
    auto* field = new KXFineTuneTextField;
    field->setObjectName(name);
    const auto shown = std::make_shared<double>(value);
    const auto show = [=] { field->setText(format.arg(*shown, 0, 'f', 1)); };
    field->valueDidChangeHandler = [=](double delta) {
        *shown += delta / 2;
        show();
    };
    show();
    return field;
}

static QWidget* fineTunes()
{
    auto* rows = new Rows;
    auto* disabled = fineTune("%1 %", 80);
    disabled->setEnabled(false);
    rows->add("Angle", fineTune("%1°", 12.5, "dragged"));
    rows->add("Size", fineTune("%1 px", 64));
    rows->add("Disabled", disabled);
    return rows;
}

static QWidget* plainFields()
{
    auto* rows = new Rows;
    auto* empty = new QLineEdit;
    empty->setPlaceholderText("Photo-#");
    rows->add("Name", new QLineEdit("Harbor"));
    rows->add("Prefix", empty);
    endEditingOnPressOutside(rows);
    return rows;
}

static QWidget* makePage()
{
    auto* page = new QWidget;
    auto* groups = new QVBoxLayout(page);
    groups->setSpacing(3 * theme().margin);
    groups->addWidget(galleryGroup("Sizes", {sizes()}));
    groups->addWidget(galleryGroup("Names, edited by a double click", {names()}));
    groups->addWidget(galleryGroup("Dragged sideways", {fineTunes()}));
    groups->addWidget(galleryGroup("Plain fields", {plainFields()}));
    groups->addStretch();
    page->setMaximumWidth(360);
    return page;
}

static void open(QWidget* page, const QString& name)
{
    page->activateWindow(); // where no window manager does it
    auto* edited = dynamic_cast<KXEditableTextField*>(page->findChild<QWidget*>("edited"));
    if (name == "edited" || name == "refused")
        edited->setEditingEnabled(true);
    if (name == "dragged") {
        auto* dragged = dynamic_cast<KXFineTuneTextField*>(page->findChild<QWidget*>("dragged"));
        const QPointF place(5, 5);
        QMouseEvent press(QEvent::MouseButtonPress, place, dragged->mapToGlobal(place),
            Qt::LeftButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(dragged, &press);
    }
    if (name == "refused") {
        edited->clear();
        edited->finishEditing();
    }
}

static const bool registered = addGalleryPage({"Text", makePage, open});
