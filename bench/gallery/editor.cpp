// The window of the editor: how the parts of the kit look together.

#include "pages.h"

#include "editor.h"

#include "controls/KXSSegmentedControl.h"
#include "lists/KXSCollectionView.h"
#include "menus/KXAppStyleMenuItem.h"
#include "menus/KXSuperMenu.h"
#include "theme/painting.h"
#include "theme/theme.h"
#include "views/KXAbstractScroller.h"
#include "views/KXBlurView.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>
#include <QPainterPath>

static constexpr int kInset = 6; // of the text in a flat button

void paintLandscape(QPainter& painter, const QRectF& place, int hue)
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setClipRect(place);
    QLinearGradient sky(place.topLeft(), place.bottomLeft());
    sky.setColorAt(0, QColor::fromHsv((hue + 190) % 360, 90, 110));
    sky.setColorAt(0.6, QColor::fromHsv(hue % 360, 70, 235));
    painter.fillRect(place, sky);
    for (int range = 0; range < 5; ++range) { // the nearer, the darker
        QPainterPath ridge(place.bottomLeft());
        for (int step = 0; step <= 100; ++step) {
            const double x = step / 100.0, wave = x * (5 + range) + range * 2.1;
            const double y = 0.5 + 0.11 * range
                - 0.05 * (std::sin(wave) + 0.5 * std::sin(2.7 * wave) + 0.15 * std::sin(9 * wave));
            ridge.lineTo(place.left() + x * place.width(), place.top() + y * place.height());
        }
        ridge.lineTo(place.bottomRight());
        painter.fillPath(
            ridge, QColor::fromHsv((hue + 200) % 360, 50 + 15 * range, 165 - 32 * range));
    }
    painter.restore();
}

KXButton* pictureButton(const QString& picture, const QString& name)
{
    auto* button = new KXButton;
    button->setPictogram(picture);
    button->setToolTip(name);
    button->setCheckable(true);
    return button;
}

KXButton* menuButton(const QString& text)
{
    auto* button = new KXButton;
    button->setFlat(true);
    button->setText(text);
    button->setPictogram("arrow_down");
    button->setPictogramPosition(KXButton::Right);
    return button;
}

QLabel* caption(const QString& text)
{
    auto* label = new QLabel(text);
    label->setFont(kitFont());
    label->setContentsMargins(kInset, 0, kInset, 0);
    QPalette palette = label->palette();
    palette.setColor(QPalette::WindowText, theme().secondaryText);
    label->setPalette(palette);
    return label;
}

void fillBar(QWidget* bar, const QList<QWidget*>& views, int height)
{
    bar->setFixedHeight(height);
    auto* row = new QHBoxLayout(bar);
    row->setContentsMargins(theme().margin - kInset, 0, theme().margin - kInset, 0);
    row->setSpacing(4);
    for (QWidget* view : views) {
        if (view)
            row->addWidget(view);
        else
            row->addStretch();
    }
}

QWidget* editorBar(const QList<QWidget*>& views, int height)
{
    auto* bar = new KXAbstractBackgroundView;
    bar->setBackgroundColor(theme().panel);
    fillBar(bar, views, height);
    return bar;
}

void LookCell::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const QRect picture(0, 0, width(), height() - 20);
    paintLandscape(painter, picture, index * 37 % 360);
    if (isSelected)
        paintShape(painter, picture, 0, {}, theme().accent, 2);
    painter.setPen(isSelected ? theme().text : theme().secondaryText);
    painter.setFont(kitFont());
    const char* names[]{"Image Enhancer", "Natural", "Bright", "Vivid", "Detailed", "Soft"};
    painter.drawText(rect().adjusted(0, picture.height(), 0, 0), Qt::AlignCenter, names[index % 6]);
}

namespace {

KXButton* zoomButton()
{
    KXButton* button = menuButton("42 %");
    button->setObjectName("zoom");
    const std::shared_ptr<KXSuperMenu> menu = KXSuperMenu::menu(applicationToolBarStyle());
    for (const char* title : {"Fit to Screen", "25 %", "50 %", "100 %", "200 %", "400 %"})
        menu->addItem(KXAppStyleMenuItem::itemWithTitle(
            title, [button](KXSuperMenuItem* item) { button->setText(item->text()); }));
    menu->itemArray().front()->setChecked(true);
    QObject::connect(button, &KXButton::clicked, button, [button, menu] { menu->show(button); });
    return button;
}

QWidget* topBar()
{
    KXButton* share = menuButton("Export and Share");
    KXButton* looks = pictureButton("preset_icon", "Looks");
    KXButton* filters = pictureButton("filters_icon", "Filters");
    looks->setChecked(true);
    filters->setChecked(true);
    auto* name = new QLabel("Evening in the Hills.lyr");
    name->setFont(kitFont(12));
    return editorBar(
        {pictureButton("openIcon", "Open"), pictureButton("batchIcon", "Batch"), share, nullptr,
            name, nullptr, zoomButton(), pictureButton("tb_compare_icon", "Compare"),
            pictureButton("quick_compare_icon", "Before"), pictureButton("tb_undo_icon", "Undo"),
            pictureButton("tb_crop_icon", "Crop"), looks, filters},
        44);
}

class Picture : public QWidget { // in the middle, never enlarged beyond the view
protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        painter.fillRect(rect(), theme().window);
        const QSizeF size = QSizeF(3, 2).scaled(this->size() - QSize(48, 48), Qt::KeepAspectRatio);
        QRectF place({}, size);
        place.moveCenter(QRectF(rect()).center());
        paintLandscape(painter, onPixels(painter, place), 25);
    }
};

QWidget* optionBar()
{
    auto* mode = new KXSSegmentedControl;
    mode->setTitles({"Paint", "Erase"});
    auto* done = new KXButton;
    done->setText("Done");
    auto* bar = new KXBlurView;
    bar->setBackgroundColor(theme().panel);
    auto* row = new QHBoxLayout(bar);
    row->setContentsMargins(theme().spacing, 6, theme().spacing, 6);
    row->setSpacing(theme().spacing);
    for (QWidget* view : QList<QWidget*>{mode, menuButton("Size 130"), menuButton("Softness 60"),
             menuButton("Opacity 100"), pictureButton("layer_on", "Show Mask"), done})
        row->addWidget(view);
    return bar;
}

QWidget* canvas()
{
    auto* picture = new Picture;
    auto* rows = new QVBoxLayout(picture);
    rows->addWidget(optionBar(), 0, Qt::AlignHCenter);
    rows->addStretch();
    return picture;
}

class Looks : public KXSCollectionView, KXSCollectionViewDelegate {
public:
    Looks()
    {
        setObjectName("looks");
        setHorizontalScrollBar(new KXAbstractScroller(Qt::Horizontal, theme().hovered));
        setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        setFixedHeight(112);
        setDelegate(this);
        reloadData();
        selectItemAtIndex(1);
    }

private:
    int numberOfCells() override { return 60; }
    QSize sizeForCell() override { return {114, 96}; }
    QSize spacingBetweenCells() override { return {8, 0}; }
    QMargins insets() override { return {4, 8, 4, 0}; }
    QSize contentSize() override { return {60 * 122 + 16, 96}; }

    QWidget* cellForItemAtIndex(int index, QWidget* reusable) override
    {
        auto* cell = reusable ? static_cast<LookCell*>(reusable) : new LookCell;
        cell->index = index;
        cell->isSelected = selectedIndexes().contains(index);
        cell->update();
        return cell;
    }

    void didSelectItemAtIndex(int index) override
    {
        for (const int visible : visibleIndexes()) {
            auto* cell = static_cast<LookCell*>(cellAtIndex(visible));
            cell->isSelected = visible == index;
            cell->update();
        }
    }
};

QWidget* makePage()
{
    auto* page = new KXAbstractBackgroundView;
    page->setBackgroundColor(theme().window);
    auto* rows = new QVBoxLayout(page);
    rows->setContentsMargins({});
    rows->setSpacing(1);
    auto* left = new QVBoxLayout;
    left->setSpacing(1);
    left->addWidget(canvas(), 1);
    left->addWidget(new Looks);
    auto* columns = new QHBoxLayout;
    columns->setSpacing(1);
    columns->addLayout(left, 1);
    columns->addWidget(editorColumn());
    rows->addWidget(topBar());
    rows->addLayout(columns, 1);
    return page;
}

void open(QWidget* page, const QString& name)
{
    if (name == "zoom")
        page->findChild<QAbstractButton*>("zoom")->click();
    if (name == "filters") { // the closed ones open and the open ones close
        for (auto* title : page->findChildren<QAbstractButton*>("title"))
            title->click();
    }
}

const bool isAdded = addGalleryPage({"Editor", makePage, open});

} // namespace
