// What all panels share: colors, fonts and pictures, with their names.

#include "pages.h"

#include "look/look.h"
#include "resources/pictures.h"
#include "views/KXAbstractBackgroundView.h"

#include <QGridLayout>
#include <QLabel>

static QWidget* captioned(QWidget* view, const QString& caption)
{
    auto* cell = new QWidget;
    auto* columns = new QHBoxLayout(cell);
    auto* label = new QLabel(caption);
    label->setFont(kitFont(11));
    columns->setContentsMargins({});
    columns->addWidget(view);
    columns->addWidget(label, 1);
    return cell;
}

static QWidget* grid(const QList<QWidget*>& cells, int columnCount)
{
    auto* view = new QWidget;
    auto* layout = new QGridLayout(view);
    layout->setContentsMargins({});
    for (int index = 0; index < cells.size(); ++index)
        layout->addWidget(cells[index], index / columnCount, index % columnCount);
    return view;
}

static QWidget* colors()
{
    const std::pair<const char*, QColor> named[] = {
        {"window", look().window},
        {"panel", look().panel},
        {"field", look().field},
        {"raised", look().raised},
        {"hovered", look().hovered},
        {"pressed", look().pressed},
        {"line", look().line},
        {"selection", look().selection},
        {"text", look().text},
        {"secondaryText", look().secondaryText},
        {"disabledText", look().disabledText},
        {"accentText", look().accentText},
        {"accent", look().accent},
        {"warning", look().warning},
    };
    QList<QWidget*> cells;
    for (const auto& [name, color] : named) {
        auto* well = new KXAbstractBackgroundView;
        well->setFixedSize(36, 24);
        well->setBackgroundColor(color);
        well->setBorderColor(look().line);
        well->setCornerRadius(look().cornerRadius);
        cells << captioned(well, name + ("  " + color.name().toUpper()));
    }
    return grid(cells, 5);
}

static QWidget* fonts()
{
    QList<QWidget*> lines;
    for (const int size : {11, 13}) {
        for (const auto weight : {QFont::Normal, QFont::Medium, QFont::DemiBold}) {
            auto* line = new QLabel(QString("%1, %2: Exposure +0.35").arg(size).arg(weight));
            line->setFont(kitFont(size, weight));
            lines << line;
        }
    }
    return grid(lines, 3);
}

static QWidget* pictures()
{
    QList<QWidget*> cells;
    for (const QString& name : namesOfThemePictures()) {
        auto* picture = new QLabel;
        const QIcon icon = properImageNamed(name);
        picture->setPixmap(icon.pixmap(QSize(16, 16), picture->devicePixelRatio()));
        if (icon.isNull())
            picture->setText("missing");
        cells << captioned(picture, name);
    }
    return grid(cells, 6);
}

static QWidget* makePage()
{
    auto* page = new QWidget;
    auto* rows = new QVBoxLayout(page);
    rows->setSpacing(20);
    rows->addWidget(galleryGroup("Colors", {colors()}));
    rows->addWidget(galleryGroup("Fonts", {fonts()}));
    rows->addWidget(galleryGroup("Pictures", {pictures()}));
    rows->addStretch();
    return page;
}

static const bool isAdded = addGalleryPage({"Palette", makePage});
