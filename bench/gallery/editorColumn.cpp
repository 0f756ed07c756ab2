// The column at the right of the editor.

#include "editor.h"

#include "controllers/KXCollapsedContainer.h"
#include "lists/KXSOutlineView.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"
#include "views/KXAbstractScroller.h"

#include <QLabel>
#include <QPainter>
#include <QPainterPath>
#include <QVBoxLayout>

namespace {

class Histogram : public QWidget {
public:
    Histogram() { setFixedHeight(110); }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.fillRect(rect(), theme().field);
        painter.setCompositionMode(QPainter::CompositionMode_Screen);
        const std::tuple<QColor, double, double> channels[]{
            {{110, 44, 44}, 0.56, 0.7}, {{44, 100, 52}, 0.47, 0.8}, {{44, 62, 120}, 0.36, 0.74}};
        for (const auto& [color, middle, height] : channels)
            painter.fillPath(hills(middle, height), color);
    }

private:
    QPainterPath hills(double middle, double top) const // how many pixels have which brightness
    {
        const QRectF place = QRectF(rect()).adjusted(theme().margin, 10, -theme().margin, 0);
        QPainterPath path(place.bottomLeft());
        for (int step = 0; step <= 128; ++step) {
            const double x = step / 128.0;
            const double count = std::exp(-60 * std::pow(x - middle, 2))
                + 0.5 * std::exp(-150 * std::pow(x - middle + 0.25, 2))
                + 0.35 * std::exp(-90 * std::pow(x - middle - 0.3, 2));
            path.lineTo(place.left() + x * place.width(),
                place.bottom() - top * place.height() * count * std::sin(M_PI * x));
        }
        path.lineTo(place.bottomRight());
        return path;
    }
};

class Thumbnail : public QWidget {
public:
    int hue = 0;
    Thumbnail() { setFixedSize(45, 30); }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        paintLandscape(painter, rect(), hue);
    }
};

struct Layer {
    QString name;
    int hue;
    int opacity = 100;
};

class LayerRow : public KXBundleViewController {
public:
    void show(const Layer& layer, bool isActive)
    {
        view()->setProperty("selected", isActive);
        static_cast<KXAbstractBackgroundView*>(view())->setBackgroundColor(
            isActive ? theme().selection : theme().panel);
        m_thumbnail->hue = layer.hue;
        m_thumbnail->update();
        m_name->setText(layer.name);
        m_opacity->setText(QString("%1 %").arg(layer.opacity));
    }

protected:
    QWidget* makeView() override
    {
        m_thumbnail = new Thumbnail;
        m_name = new QLabel;
        m_name->setFont(kitFont(12));
        m_name->setContentsMargins(theme().spacing, 0, 0, 0);
        m_opacity = caption({});
        KXButton* shown = pictureButton("layer_on", "Show");
        shown->setCheckable(false);
        return editorBar({shown, m_thumbnail, m_name, nullptr, m_opacity}, 42);
    }

private:
    Thumbnail* m_thumbnail = nullptr;
    QLabel *m_name = nullptr, *m_opacity = nullptr;
};

class LayerList : public KXSOutlineView, KXSOutlineViewDelegate {
public:
    LayerList()
    {
        setObjectName("layers");
        setVerticalScrollBar(new KXAbstractScroller(Qt::Vertical, theme().hovered));
        setFixedHeight(3 * 43 - 1);
        setDelegate(this);
        reloadData();
    }

private:
    int numberOfPreloadChilds() override { return int(m_layers.size()); }
    std::shared_ptr<Item> child(int) override { return std::make_shared<LayerRow>(); }
    int bottomOffsetForItem(Item*) override { return 1; }
    bool isItemDragable(Item* item) override { return item != items().back(); }

    void reconfigureItem(Item* item, int index) override
    {
        static_cast<LayerRow*>(item)->show(m_layers[index], index == m_active);
    }

    void didDropItemFromIndex(int from, int toIndex) override
    {
        m_layers.move(from, toIndex);
        m_active = toIndex;
        reconfigureItems();
    }

    void didSelectItemAtIndex(int index, const QMouseEvent*) override
    {
        m_active = index;
        reconfigureItems();
    }

    QList<Layer> m_layers{{"Warm Evening", 20, 60}, {"Sky", 210}, {"Base Layer", 30}};
    int m_active = 1;
};

// A panel that its button folds away.
struct Section {
    KXCollapsedContainer* container;
    KXButton* button;
};

Section section(const QString& icon, const QString& name, QWidget* panel)
{
    auto* container = new KXCollapsedContainer;
    container->addContentView(panel, 1);
    container->setVisible(true);
    KXButton* button = pictureButton({}, name);
    button->setPictogram(QIcon::fromTheme(icon));
    button->setChecked(true);
    QObject::connect(button, &KXButton::toggled, container,
        [container](bool isShown) { container->setVisible(isShown, true); });
    return {container, button};
}

} // namespace

QWidget* editorLayers() { return new LayerList; }

QWidget* editorColumn()
{
    const Section histogram = section("view-object-histogram-linear", "Histogram", new Histogram);
    const Section layers = section("dialog-layers", "Layers", editorLayers());
    const Section information = section("documentinfo", "Information",
        editorBar({caption("ISO 100"), nullptr, caption("24 mm"), nullptr, caption("f/8"), nullptr,
                      caption("EV −2.0…+2.0")},
            26));
    auto* save = new KXButton;
    save->setText("Save as Look…");

    auto* column = new KXAbstractBackgroundView;
    column->setBackgroundColor(theme().panel);
    column->setFixedWidth(300);
    auto* rows = new QVBoxLayout(column);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addWidget(editorBar({histogram.button, layers.button, information.button, nullptr,
                                  caption("6000 × 4000"), caption("16 bit")},
        32));
    rows->addWidget(histogram.container);
    rows->addWidget(information.container);
    rows->addWidget(layers.container);
    rows->addWidget(
        editorBar({menuButton("Filters"), nullptr, pictureButton("transform_icon", "Transform"),
                      pictureButton("btn_reset", "Reset All")},
            32));
    rows->addWidget(editorFilters(), 1);
    rows->addWidget(editorBar({nullptr, save, nullptr}, 40));
    return column;
}
