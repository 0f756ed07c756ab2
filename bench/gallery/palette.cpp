// What all panels share: colors, fonts and pictures, with their names.

#include "pages.h"

#include "resources/pictures.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"

#include <QGridLayout>
#include <QLabel>

// The caption takes the spare width, so the pictured widget keeps its size and captions line up
// within a column.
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

// Fills row by row: with 5 columns, index 7 goes to row 1, column 2. The column count must not be
// 0.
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
    // The names are typed by hand, so a color added to the theme appears here only once it is
    // listed. The 14 entries fill three rows of five, the last with four.
    const std::pair<const char*, QColor> named[] = {
        {"window", theme().window},
        {"panel", theme().panel},
        {"field", theme().field},
        {"raised", theme().raised},
        {"hovered", theme().hovered},
        {"pressed", theme().pressed},
        {"line", theme().line},
        {"selection", theme().selection},
        {"text", theme().text},
        {"secondaryText", theme().secondaryText},
        {"disabledText", theme().disabledText},
        {"accentText", theme().accentText},
        {"accent", theme().accent},
        {"warning", theme().warning},
    };
    QList<QWidget*> cells;
    for (const auto& [name, color] : named) {
        auto* well = new KXAbstractBackgroundView;
        well->setFixedSize(36, 24);
        well->setBackgroundColor(color);
        well->setBorderColor(theme().line);
        well->setCornerRadius(theme().cornerRadius);
        // The inner brackets matter: they make a QString first, as two plain C strings cannot be
        // added. The name has the form #RRGGBB and leaves out any transparency.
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
    // Three columns match the three weights of the inner loop, so each size fills a row and each
    // weight a column. Another weight needs another column.
    return grid(lines, 3);
}

static QWidget* pictures()
{
    QList<QWidget*> cells;
    for (const QString& name : namesOfThemePictures()) {
        auto* picture = new QLabel;
        const QIcon icon = properImageNamed(name);
        // The size is in logical pixels: at a ratio of 2 the icon is asked for 32 x 32 real ones,
        // which keeps it sharp.
        picture->setPixmap(icon.pixmap(QSize(16, 16), picture->devicePixelRatio()));
        // Has to follow setPixmap(), because a label holds either a picture or a text and the
        // later call wins. A name without a picture thus stays visible in the grid.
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
    // Takes the height left over, so the groups stay together at the top.
    rows->addStretch();
    return page;
}

// Runs while static variables are initialised, which is how the page gets into the list that
// makeContent() reads.
static const bool isAdded = addGalleryPage({"Palette", makePage});
