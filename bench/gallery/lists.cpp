#include "pages.h"

#include "lists/KXSCollectionView.h"
#include "lists/KXSOpenDragView.h"
#include "lists/KXSOutlineView.h"
#include "sliders/KXSSliderView.h"
#include "theme/painting.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"
#include "views/KXAbstractScroller.h"
#include "views/subviews.h"

#include <QCoreApplication>
#include <QDragEnterEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QMimeData>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>

// A picture of hills in the light of this hue.
static QPixmap landscape(QSize size, double ratio, int hue)
{
    QPixmap picture(size * ratio);
    picture.setDevicePixelRatio(ratio);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    QLinearGradient sky(0, 0, 0, size.height());
    sky.setColorAt(0, QColor::fromHsv(hue, 130, 90));
    sky.setColorAt(1, QColor::fromHsv((hue + 20) % 360, 70, 235));
    painter.fillRect(QRect({}, size), sky);
    for (int hill = 0; hill < 3; ++hill) {
        painter.setBrush(QColor::fromHsv((hue + 200) % 360, 60, 110 - 35 * hill));
        const double top = size.height() * (0.55 + 0.15 * hill);
        painter.drawEllipse(QPointF(size.width() * (0.2 + 0.35 * hill), top + size.height()),
            size.width() * 0.8, size.height());
    }
    return picture;
}

static void useThinScrollers(QScrollArea* area)
{
    area->setVerticalScrollBar(new KXAbstractScroller(Qt::Vertical, theme().hovered));
    area->setHorizontalScrollBar(new KXAbstractScroller(Qt::Horizontal, theme().hovered));
}

namespace {

// A filter: its title opens and closes its sliders.
class FilterRow : public KXBundleViewController {
public:
    explicit FilterRow(QString title, QStringList sliders, bool isOpen)
        : m_title(std::move(title))
        , m_sliders(std::move(sliders))
        , m_isOpen(isOpen)
    {
    }

    void toggle()
    {
        m_isOpen = !m_isOpen;
        m_body->setVisible(m_isOpen);
        m_header->update();
    }

protected:
    class Header : public QWidget {
    public:
        explicit Header(FilterRow* row)
            : m_row(row)
        {
            setFixedHeight(30);
            setAttribute(Qt::WA_Hover);
        }

    protected:
        void paintEvent(QPaintEvent*) override
        {
            QPainter painter(this);
            paintShape(painter, rect(), 0, underMouse() ? theme().hovered : theme().raised);
            paintShape(painter, QRect(0, height() - 1, width(), 1), 0, theme().line);
            paintChevron(painter, QRect(theme().margin, 10, 10, 10),
                m_row->m_isOpen ? Qt::DownArrow : Qt::RightArrow, theme().secondaryText);
            painter.setPen(theme().text);
            painter.setFont(kitFont(12, QFont::DemiBold));
            painter.drawText(rect().adjusted(32, 0, 0, 0), Qt::AlignVCenter, m_row->m_title);
        }

    private:
        FilterRow* m_row;
    };

    QWidget* makeView() override
    {
        auto* view = new QWidget;
        view->setAccessibleName(m_title);
        auto* parts = new QVBoxLayout(view);
        parts->setContentsMargins({});
        parts->setSpacing(0);
        parts->addWidget(m_header = new Header(this));
        parts->addWidget(m_body = new QWidget);
        auto* rows = new QVBoxLayout(m_body);
        rows->setContentsMargins(theme().margin, theme().spacing, theme().margin, theme().margin);
        for (const QString& name : m_sliders) {
            auto* slider = new KXSSliderView;
            slider->setTitleString(name);
            slider->setMinimumValue(-100);
            slider->setMaximumValue(100);
            slider->setValue(17 * int(name.size()) % 90);
            rows->addWidget(slider);
        }
        m_body->setVisible(m_isOpen);
        return view;
    }

private:
    const QString m_title;
    const QStringList m_sliders;
    bool m_isOpen;
    QWidget *m_header = nullptr, *m_body = nullptr;
};

class FilterList : public KXSOutlineView, KXSOutlineViewDelegate {
public:
    FilterList()
    {
        setObjectName("filters");
        useThinScrollers(this);
        setFixedSize(280, 420);
        setDelegate(this);
        reloadData();
    }

private:
    int numberOfPreloadChilds() override { return 8; }

    std::shared_ptr<Item> child(int index) override
    {
        const struct {
            const char* title;
            QStringList sliders;
        } filters[] = {{"Tone", {"Exposure", "Contrast", "Highlights", "Shadows"}},
            {"Color", {"Temperature", "Tint", "Saturation", "Vibrance"}},
            {"Structure", {"Amount", "Softness"}}, {"Details", {"Small", "Medium", "Large"}},
            {"Vignette", {"Amount", "Size", "Roundness"}}, {"Denoise", {"Luminosity", "Color"}},
            {"Split Toning", {"Highlights", "Shadows", "Balance"}}, {"Grain", {"Amount", "Size"}}};
        return std::make_shared<FilterRow>(
            filters[index].title, filters[index].sliders, index == 0 || index == 2);
    }

    void didSelectItemAtIndex(int index, const QMouseEvent*) override
    {
        static_cast<FilterRow*>(items()[index])->toggle();
    }
};

struct Layer {
    QString name;
    int hue;
};

class LayerRow : public KXBundleViewController {
public:
    void show(const Layer& layer, bool isSelected)
    {
        view()->setProperty("selected", isSelected);
        m_name->setText(layer.name);
        m_picture->setPixmap(landscape({48, 32}, m_picture->devicePixelRatioF(), layer.hue));
        static_cast<KXSView*>(view())->setBackgroundColor(
            isSelected ? theme().selection : theme().panel);
    }

protected:
    QWidget* makeView() override
    {
        auto* view = new KXSView;
        view->setFixedHeight(48);
        auto* parts = new QHBoxLayout(view);
        parts->setContentsMargins(theme().margin, 0, theme().margin, 0);
        parts->setSpacing(theme().margin);
        parts->addWidget(m_picture = new QLabel);
        parts->addWidget(m_name = new QLabel, 1);
        return view;
    }

private:
    QLabel *m_picture = nullptr, *m_name = nullptr;
};

class LayerList : public KXSOutlineView, KXSOutlineViewDelegate {
public:
    LayerList()
    {
        setObjectName("layers");
        useThinScrollers(this);
        setFixedSize(280, 250);
        setDelegate(this);
        reloadData();
    }

private:
    int numberOfPreloadChilds() override { return int(m_layers.size()); }
    std::shared_ptr<Item> child(int) override { return std::make_shared<LayerRow>(); }
    int bottomOffsetForItem(Item*) override { return 1; }
    bool isItemDragable(Item* item) override { return item != items().back(); }
    int indexOfFirstNonDraggableItem() override { return int(m_layers.size()) - 1; }

    void reconfigureItem(Item* item, int index) override
    {
        static_cast<LayerRow*>(item)->show(m_layers[index], index == m_selected);
    }

    void didDropItemFromIndex(int from, int toIndex) override
    {
        m_layers.move(from, toIndex);
        m_selected = toIndex;
        reconfigureItems();
    }

    void didSelectItemAtIndex(int index, const QMouseEvent*) override
    {
        m_selected = index;
        reconfigureItems();
    }

    QList<Layer> m_layers{{"Warm evening", 20}, {"Sky", 210}, {"Foreground", 100},
        {"Portrait light", 330}, {"Texture", 50}, {"Haze", 180}, {"Base layer", 30}};
    int m_selected = 1;
};

class LookCell : public QWidget {
public:
    int index = 0;
    bool isSelected = false;

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        const QRect picture(0, 0, width(), height() - 20);
        painter.drawPixmap(
            picture.topLeft(), landscape(picture.size(), devicePixelRatioF(), index * 37 % 360));
        if (isSelected)
            paintShape(painter, picture, 0, {}, theme().accent, 2);
        painter.setPen(isSelected ? theme().text : theme().secondaryText);
        painter.setFont(kitFont(11));
        painter.drawText(rect().adjusted(0, picture.height(), 0, 0), Qt::AlignCenter,
            QString("Look %1").arg(index + 1));
    }
};

class LookGrid : public KXSCollectionView, KXSCollectionViewDelegate {
public:
    explicit LookGrid(bool isStrip)
        : m_isStrip(isStrip)
    {
        setObjectName(isStrip ? "strip" : "looks");
        useThinScrollers(this);
        setDelegate(this);
        setCentersContent(!isStrip);
        setFixedHeight(isStrip ? 124 : 230);
        reloadData();
        selectItemAtIndex(1);
    }

private:
    int numberOfCells() override { return 2000; }
    QSize sizeForCell() override { return {120, 100}; }
    QSize spacingBetweenCells() override { return {8, 8}; }
    QMargins insets() override { return {0, 4, 0, 4}; }
    QSize contentSize() override { return m_isStrip ? QSize(2000 * 128 + 8, 100) : QSize(); }

    QWidget* cellForItemAtIndex(int index, QWidget* reusable) override
    {
        auto* cell = reusable ? static_cast<LookCell*>(reusable) : new LookCell;
        cell->index = index;
        cell->isSelected = selectedIndexes().contains(index);
        cell->setAccessibleName(QString("Look %1").arg(index + 1));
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

    const bool m_isStrip;
};

} // namespace

static QWidget* makeDropArea()
{
    auto* area = new KXSView;
    area->setObjectName("dropArea");
    area->setBackgroundColor(theme().field);
    area->setCornerRadius(2 * theme().cornerRadius);
    area->setFixedHeight(110);
    auto* text = new QLabel("Drop photographs here");
    text->setAlignment(Qt::AlignCenter);
    text->setStyleSheet("color: " + theme().secondaryText.name());
    embedInContainer(text, area);
    auto* drops = new KXSOpenDragView;
    embedInContainer(drops, area);
    drops->didReceiveURLs = [text](const QList<QUrl>& urls) {
        text->setText(QString("%1 photographs").arg(urls.size()));
    };
    return area;
}

static QWidget* makePage()
{
    auto* page = new QWidget;
    auto* columns = new QHBoxLayout(page);
    columns->setContentsMargins(theme().margin, theme().margin, theme().margin, theme().margin);
    columns->setSpacing(2 * theme().margin);
    auto* lists = new QVBoxLayout;
    lists->setSpacing(2 * theme().margin);
    lists->addWidget(galleryGroup("Filters", {new FilterList}));
    lists->addWidget(galleryGroup("Layers", {new LayerList}));
    lists->addStretch(1);
    auto* grids = new QVBoxLayout;
    grids->setSpacing(2 * theme().margin);
    grids->addWidget(galleryGroup("Looks", {new LookGrid(false)}));
    grids->addWidget(galleryGroup("Looks in a strip", {new LookGrid(true)}));
    grids->addWidget(galleryGroup("Drop area", {makeDropArea()}));
    grids->addStretch(1);
    columns->addLayout(lists);
    columns->addLayout(grids, 1);
    return page;
}

static void sendMouse(QWidget* view, QEvent::Type type, QPoint position)
{
    QMouseEvent event(
        type, position, view->mapToGlobal(position), Qt::LeftButton, Qt::LeftButton, {});
    QCoreApplication::sendEvent(view, &event);
}

static void open(QWidget* page, const QString& name)
{
    if (name == "drag") { // a layer on its way down
        QWidget* layers = page->findChild<QScrollArea*>("layers")->viewport();
        sendMouse(layers, QEvent::MouseButtonPress, {150, 70});
        for (const int y : {90, 150})
            sendMouse(layers, QEvent::MouseMove, {150, y});
    } else if (name == "drop") {
        QWidget* area = page->findChild<QWidget*>("dropArea");
        QMimeData files;
        files.setUrls({QUrl::fromLocalFile("/picture.jpg")});
        QDragEnterEvent event({20, 20}, Qt::CopyAction, &files, Qt::LeftButton, {});
        QCoreApplication::sendEvent(area, &event);
    } else if (name == "cell" || name == "row") { // the keyboard is there
        page->window()->activateWindow();
        page->window()->setAttribute(Qt::WA_KeyboardFocusChange);
        if (name == "cell")
            page->findChild<QWidget*>("looks")->setFocus();
        else
            static_cast<KXSOutlineView*>(page->findChild<QScrollArea*>("filters"))
                ->items()[1]
                ->view()
                ->parentWidget()
                ->setFocus();
    }
}

static const bool isAdded = addGalleryPage({"Lists", makePage, open});
