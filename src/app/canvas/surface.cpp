/*
 * Makes the widgets on which the canvas paints, in one of two kinds: a QOpenGLWidget or a plain
 * QWidget. Both call the same kind of paint block, so the caller can treat them alike.
 * canDrawWithOpenGL() finds out by trying a context, and makeSurface() takes the choice as an
 * argument instead of asking itself. The trial, the surfaces and the placeholder share one format.
 */
#include "canvas/surface.h"

#include "views/subviews.h"

#include <QFileInfo>
#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLFunctions>
#include <QOpenGLWidget>
#include <QPaintEvent>
#include <QPainter>

using Paint = std::function<void(QPainter& painter, QRect rect)>;

static QSurfaceFormat formatOfSurfaces()
{
    QSurfaceFormat format;
    format.setRenderableType(QSurfaceFormat::OpenGL);
    format.setVersion(3, 3);
    format.setProfile(QSurfaceFormat::CoreProfile);
    format.setSwapInterval(1);
    return format;
}

static bool isSoftware(const QByteArray& renderer)
{
    for (const char* name : {"llvmpipe", "softpipe", "swrast", "software"})
        if (renderer.toLower().contains(name))
            return true;
    return false;
}

// Asking OpenGL itself takes a tenth of a second, which a start without a card needn't wait.
static bool hasGraphicsCard()
{
    return QFileInfo::exists("/dev/dri") || QFileInfo::exists("/dev/nvidia0");
}

// Goes from the cheap check to the costly one and gives up at the first failure. The variable
// skips both the look for a card and the test of the renderer's name, but the context must still
// be desktop OpenGL 3.3 or later.
static bool hasUsefulOpenGL()
{
    const bool letsSoftwareCount = qEnvironmentVariableIntValue("LYRAFEN_SOFTWARE_OPENGL") == 1;
    if (!letsSoftwareCount && !hasGraphicsCard())
        return false;

    QOpenGLContext context;
    context.setFormat(formatOfSurfaces());
    // The format is a request only; the created context may offer less.
    if (!context.create() || context.isOpenGLES() || context.format().version() < std::pair(3, 3))
        return false;

    QOffscreenSurface surface;
    surface.setFormat(context.format());
    surface.create();
    if (!context.makeCurrent(&surface))
        return false;
    const auto* renderer
        = reinterpret_cast<const char*>(context.functions()->glGetString(GL_RENDERER));
    return letsSoftwareCount || !isSoftware(renderer);
}

bool canDrawWithOpenGL()
{
    // Tried at the first call only, so a later change of the variable has no effect.
    static const bool can = hasUsefulOpenGL();
    return can;
}

namespace {

class OpenGLSurface : public QOpenGLWidget {
public:
    explicit OpenGLSurface(Paint paint)
        : m_paint(std::move(paint))
    {
        setFormat(formatOfSurfaces());
    }

protected:
    void paintGL() override
    {
        QPainter painter(this);
        painter.setClipRect(rect());
        m_paint(painter, rect());
    }

private:
    const Paint m_paint;
};

class RasterSurface : public QWidget {
public:
    explicit RasterSurface(Paint paint)
        : m_paint(std::move(paint))
    {
        // Qt then doesn't erase the background first, so the block must fill each rectangle
        // completely.
        setAttribute(Qt::WA_OpaquePaintEvent);
    }

protected:
    void paintEvent(QPaintEvent* event) override
    {
        QPainter painter(this);
        for (const QRect& rect : event->region()) { // one by one, which is the fastest for Qt
            painter.setClipRect(rect);
            m_paint(painter, rect);
        }
    }

private:
    const Paint m_paint;
};

} // namespace

QWidget* makeSurface(bool isOpenGL, Paint paint, QWidget* parent)
{
    QWidget* surface = nullptr;
    if (isOpenGL)
        surface = new OpenGLSurface(std::move(paint));
    else
        surface = new RasterSurface(std::move(paint));
    surface->setAttribute(Qt::WA_TransparentForMouseEvents);
    // setParent() leaves the widget hidden, so show() has to follow. The parent deletes the
    // surface.
    surface->setParent(parent);
    followSizeOfParent(surface);
    surface->lower();
    surface->show();
    return surface;
}

void prepareWindowForOpenGL(QWidget* window)
{
    auto* placeholder = new QOpenGLWidget(window); // never shown; the window counts it all the same
    placeholder->setFormat(formatOfSurfaces());
    placeholder->hide();
}
