#pragma once

#include "basics/Result.h"
#include "pictures/ScreenColors.h"

#include <QOpenGLFramebufferObject>
#include <QOpenGLShaderProgram>
#include <QOpenGLVertexArrayObject>
#include <QPointer>
#include <QRegion>
#include <QTransform>

class KXImage;

Result<> kx_getGLError(); // of the current context, since the last call

// A picture or mask in the memory of the graphics card, in the colors of the screen. It works in
// the context that is current when it is made, and may end at any time.
class KXGLTexture {
public:
    explicit KXGLTexture(const ScreenColors::Ref& screen);
    bool isOfCurrentContext() const;
    const ScreenColors::Ref& screenColors() const { return m_screen; }

    // Takes over what has changed, in pixels from the top left.
    void update(const KXImage& image, QRect change);
    bool canPaint() const { return m_picture && m_painting.isLinked(); } // else there is no room

    struct Place {
        QTransform toDevice; // from the unit square, whose origin is the top left of the picture
        QRegion clip; // pixels of the device
        bool isNearest = false;
        double opacity = 1;
    };
    void paint(const Place& place);

private:
    bool hasTables(); // makes them when it is called for the first time
    void bindTables();
    void convert(const KXImage& image, QRect change);

    const ScreenColors::Ref m_screen;
    // Qt deletes all of these in their context's own time.
    QPointer<QOpenGLContext> m_context;
    QOpenGLShaderProgram m_conversion, m_painting;
    QOpenGLVertexArrayObject m_noVertices; // the shader knows the corners
    std::unique_ptr<QOpenGLFramebufferObject> m_picture;
    std::unique_ptr<QOpenGLFramebufferObject> m_values; // channels side by side, as the engine's
    std::unique_ptr<QOpenGLFramebufferObject> m_table, m_curves; // of the screen
};
