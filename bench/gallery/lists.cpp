/*
 * Builds the page of scrolling lists: collapsible filters, layers, a grid and a strip of looks,
 * and a drop area. FilterList and LookGrid are each their own delegate, so the base view calls
 * back into the same object for counts, contents and selection. FilterList hands out FilterRow
 * items, which hold their open state, while LookGrid refills cells that it gets back. For
 * pictures, open() finds these views by object name and sends them events or focus, so the names
 * set in the constructors and in makeDropArea() must stay in step with it.
 */
#include "editor.h"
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

// Each area needs bars of its own, because a scroll area takes ownership of the bars it is given
// and deletes those it had.
static void useThinScrollers(QScrollArea* area)
{
    area->setVerticalScrollBar(new KXAbstractScroller(Qt::Vertical, theme().hovered));
    area->setHorizontalScrollBar(new KXAbstractScroller(Qt::Horizontal, theme().hovered));
}

namespace {

// A filter: its title opens and closes its sliders.
class FilterRow : public KXBundleViewController {
public:
    // Only stores the data. The widgets come from makeView(), and until then m_header and m_body
    // are null.
    explicit FilterRow(QString title, QStringList sliders, bool isOpen)
        : m_title(std::move(title))
        , m_sliders(std::move(sliders))
        , m_isOpen(isOpen)
    {
    }

    // Needs makeView() to have run. The header must be repainted too, since its chevron shows the
    // same state as the body's visibility.
    void toggle()
    {
        m_isOpen = !m_isOpen;
        m_body->setVisible(m_isOpen);
        m_header->update();
    }

protected:
    // Draws the title bar but handles no mouse press; the toggle arrives through
    // FilterList::didSelectItemAtIndex(). It reads title and state from the row by plain pointer,
    // so the row has to outlive it.
    class Header : public QWidget {
    public:
        explicit Header(FilterRow* row)
            : m_row(row)
        {
            setFixedHeight(30);
            // Makes Qt repaint the widget when the pointer enters or leaves. Without it the fill
            // chosen by underMouse() could stay out of date.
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

    // Builds header and body under one view and remembers both for toggle(). The body is always
    // filled, even when closed, so that opening only has to show it.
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
            // Gives the sliders differing but repeatable values from the length of the name:
            // "Exposure" has 8 letters, 17 * 8 = 136, and 136 % 90 = 46. The result lies between 0
            // and 89, inside the slider's range.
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

// The outline view and its delegate in one object. The delegate is set before reloadData() because
// the rows come from the overrides below.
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
    // Must equal the number of entries in the table in child(), which is indexed without a check.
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
        // Each call makes a new row, so a row's open state lasts only as long as that item. Rows 0
        // and 2, "Tone" and "Structure", start open.
        return std::make_shared<FilterRow>(
            filters[index].title, filters[index].sliders, index == 0 || index == 2);
    }

    void didSelectItemAtIndex(int index, const QMouseEvent*) override
    {
        // The cast holds because child() creates nothing but FilterRow items.
        static_cast<FilterRow*>(items()[index])->toggle();
    }
};

// One class for both layouts: a centered grid that is 230 high, or a strip of a single row that is
// 124 high. The flag also decides the object name and the content size.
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
    // The strip is 2000 cells of 120 + 8 pixels plus 8 more, which is 256008 wide and one cell
    // high. These numbers repeat numberOfCells(), sizeForCell() and spacingBetweenCells() and must
    // change with them. The grid returns an invalid size instead.
    QSize contentSize() override { return m_isStrip ? QSize(2000 * 128 + 8, 100) : QSize(); }

    QWidget* cellForItemAtIndex(int index, QWidget* reusable) override
    {
        // A reused cell still carries the index and selection of its former place, so everything
        // that depends on the index is set again. Spoken names count from 1: index 0 is "Look 1".
        auto* cell = reusable ? static_cast<LookCell*>(reusable) : new LookCell;
        cell->index = index;
        cell->isSelected = selectedIndexes().contains(index);
        cell->setAccessibleName(QString("Look %1").arg(index + 1));
        cell->update();
        return cell;
    }

    void didSelectItemAtIndex(int index) override
    {
        // Only visible cells have to be corrected here. The others get their state from
        // selectedIndexes() when cellForItemAtIndex() fills them.
        for (const int visible : visibleIndexes()) {
            auto* cell = static_cast<LookCell*>(cellAtIndex(visible));
            cell->isSelected = visible == index;
            cell->update();
        }
    }

    // Set in the initialiser list, so it is ready when reloadData() runs in the constructor body.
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
    // Replaces the prompt with the number of URLs, whatever they point to: three give "3
    // photographs".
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
    lists->addWidget(galleryGroup("Layers", {editorLayers()}));
    lists->addStretch(1);
    auto* grids = new QVBoxLayout;
    grids->setSpacing(2 * theme().margin);
    grids->addWidget(galleryGroup("Looks", {new LookGrid(false)}));
    grids->addWidget(galleryGroup("Looks in a strip", {new LookGrid(true)}));
    grids->addWidget(galleryGroup("Drop area", {makeDropArea()}));
    grids->addStretch(1);
    columns->addLayout(lists);
    // The stretch gives all spare width to the grids, while the lists keep theirs.
    columns->addLayout(grids, 1);
    return page;
}

// Delivers the event at once and returns after it was handled, so an event on the stack is enough.
// The position is in the view's own coordinates.
static void sendMouse(QWidget* view, QEvent::Type type, QPoint position)
{
    QMouseEvent event(
        type, position, view->mapToGlobal(position), Qt::LeftButton, Qt::LeftButton, {});
    QCoreApplication::sendEvent(view, &event);
}

static void open(QWidget* page, const QString& name)
{
    if (name == "drag") { // a layer on its way down
        // Mouse events of a scroll area arrive at its viewport. The button goes down at y 70 and
        // moves to 90 and 150; no release follows, so the drag is still under way when the picture
        // is taken.
        QWidget* layers = page->findChild<QScrollArea*>("layers")->viewport();
        sendMouse(layers, QEvent::MouseButtonPress, {150, 70});
        for (const int y : {90, 150})
            sendMouse(layers, QEvent::MouseMove, {150, y});
    } else if (name == "drop") {
        QWidget* area = page->findChild<QWidget*>("dropArea");
        QMimeData files;
        files.setUrls({QUrl::fromLocalFile("/picture.jpg")});
        // Only the entering is sent, never the drop, so the area stays in its state for files held
        // above it. The event merely points to the files, which must live until it is handled.
        QDragEnterEvent event({20, 20}, Qt::CopyAction, &files, Qt::LeftButton, {});
        QCoreApplication::sendEvent(area, &event);
    } else if (name == "cell" || name == "row") { // the keyboard is there
        page->window()->activateWindow();
        // Tells styles that focus came from the keyboard, which lets them draw focus marks they
        // would otherwise leave out.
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
