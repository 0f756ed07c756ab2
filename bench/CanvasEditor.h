#pragma once

#include "PaintedPictures.h"
#include "canvas/KXImageView.h"
#include "dialogs/KXWidgetDialogs.h"
#include "files/urls.h"
#include "merging/KXHDRSettings.h"
#include "opening/KXLyrDocumentController.h"
#include "scenes.h"
#include "theme/theme.h"
#include "window/KXWindowController.h"

#include <QApplication>

#include <benchmark/benchmark.h>

using Layer = KXImageProcessor::Layer;
using Change = std::function<void(int step)>;

// A filter of a layer at work.
inline std::shared_ptr<KXEffectParameter> parameter(
    const Layer& layer, const char* filter, const char* name)
{
    for (const auto& subLayer : layer->subLayers())
        if (subLayer->identifier() == QString(filter) + "AdjustmentLayer")
            for (const auto& effect : subLayer->effects())
                if (const auto found = effect->parameterWithIdentifier(name)) {
                    subLayer->setEnabled(true);
                    return found;
                }
    qFatal("no parameter %s", name);
}

// The window with a picture on its canvas.
class Editor {
public:
    explicit Editor(double zoom = 0, const QString& picture = jpegPicture()) // percent; 0 fits
    {
        controller.doOpenDocumentWithURLs(URLsArray({picture}), KXHDRSettings::defaultSettings());
        waitUntil([&] { return document->documentLoaded(); });
        window.resize(window.size() + QSize(1600, 1000) - canvas.size());
        waitUntil([&] { return canvas.size() == QSize(1600, 1000); });
        if (zoom > 0)
            document->appState()->zoomWithPercent(zoom);
    }
    ~Editor() { controller.closeAllDocuments(); }

    KXLyrDocumentController controller;
    std::shared_ptr<KXDocument> document = controller.openUntitledDocumentAndDisplay();
    QWidget& window = *KXWindowController::sharedWindowController().window();
    QWidget& canvas = *window.findChild<QWidget*>("imageView");
};

// A hand that draws on the canvas without a pause.
class Drawing {
public:
    explicit Drawing(QWidget& canvas)
        : m_canvas(canvas)
    {
        send(QEvent::MouseButtonPress, begin(canvas));
        move();
    }
    ~Drawing() { send(QEvent::MouseButtonRelease, place(m_canvas, m_step)); }

    static QPointF begin(const QWidget& canvas) { return place(canvas, 0); }

private:
    static QPointF place(const QWidget& canvas, int step)
    {
        const double x = canvas.width() / 2., y = canvas.height() / 2., angle = step * 0.05;
        return {x + 0.6 * x * std::cos(angle), y + 0.6 * y * std::sin(1.7 * angle)};
    }
    void move()
    {
        send(QEvent::MouseMove, place(m_canvas, ++m_step));
        m_next.start(0.008, [this] { move(); });
    }
    void send(QEvent::Type type, QPointF point)
    {
        const auto pressed = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
        QMouseEvent event(type, point, m_canvas.mapToGlobal(point),
            type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, pressed, {});
        QApplication::sendEvent(&m_canvas, &event);
    }

    QWidget& m_canvas;
    int m_step = 0;
    KXDelayedCall m_next;
};

// Counts whatever changes on the canvas, or only its picture.
class PatchedPictures : public PaintedPictures {
public:
    explicit PatchedPictures(QWidget& canvas, bool onlyPicture = false)
        : PaintedPictures(canvas)
        , m_canvas(dynamic_cast<KXImageView&>(canvas))
        , m_show(m_canvas.needsDisplayBlock)
    {
        m_canvas.needsDisplayBlock = [=, this](QRectF rect) {
            m_isNew |= !onlyPicture || isPicture(rect);
            m_show(rect);
        };
    }
    ~PatchedPictures() override { m_canvas.needsDisplayBlock = m_show; }

private:
    bool isPicture(QRectF rect) const
    {
        const QRectF picture = m_canvas.frameForImageVisiblePart();
        return std::abs(rect.width() - picture.width()) < 4
            && std::abs(rect.height() - picture.height()) < 4;
    }

    KXImageView& m_canvas;
    const std::function<void(QRectF)> m_show;
};

// Each movement of the mouse changes the picture.
inline void countPictures(benchmark::State& state, PaintedPictures& pictures, const Change& change)
{
    KXDelayedCall mouse;
    int step = 0;
    const std::function<void()> move = [&] {
        change(++step);
        mouse.start(0.008, move);
    };
    move();
    for (auto _ : state) {
        const int before = pictures.count;
        waitUntil([&] { return pictures.count > before; });
    }
    mouse.cancel();
    state.counters["pictures"] = benchmark::Counter(pictures.count, benchmark::Counter::kIsRate);
}

inline void measurePictures(const char* name, auto measure)
{
    benchmark::RegisterBenchmark(name, measure)
        ->Unit(benchmark::kMillisecond)
        ->UseRealTime()
        ->MeasureProcessCPUTime()
        ->Iterations(60);
}

// With the look and the dialogs of the program.
inline int runInWindow(int argc, char** argv, const std::function<void()>& registerAll)
{
    benchmark::Initialize(&argc, argv);
    const QApplication application(argc, argv);
    KXDialogs::setShared(std::make_unique<KXWidgetDialogs>());
    useDarkTheme();
    registerAll();
    benchmark::RunSpecifiedBenchmarks();
    KXWindowController::endSharedWindowController();
    return 0;
}
