#include "canvas/KXGLTexture.h"

#include "canvas/KXPreviewLayerProtocol.h"
#include "pictures/KXImage.h"

#include <QOpenGLExtraFunctions>

static QOpenGLExtraFunctions* gl() { return QOpenGLContext::currentContext()->extraFunctions(); }

Result<> kx_getGLError()
{
    switch (const GLenum code = gl()->glGetError()) {
    case GL_NO_ERROR:
        return {};
    case GL_INVALID_ENUM:
        return Failure{"KXOpenGLErrorInvalidEnum"};
    case GL_INVALID_VALUE:
        return Failure{"KXOpenGLErrorInvalidValue"};
    case GL_INVALID_OPERATION:
        return Failure{"KXOpenGLErrorInvalidOperation"};
    case GL_OUT_OF_MEMORY:
        return Failure{"KXOpenGLErrorOutOfMemory"};
    default:
        return Failure{QString("OpenGL code %1").arg(code)};
    }
}

// ---- shaders

static const char corners[] = R"(#version 330 core
uniform mat3 place;
out vec2 corner;

void main()
{
    corner = vec2(gl_VertexID & 1, gl_VertexID >> 1);
    gl_Position = vec4((place * vec3(corner, 1)).xy, 0, 1);
})";

// The same mathematics as KXImage::CGImage(), so that both ways of painting give one picture.
static const char conversion[] = R"(#version 330 core
uniform sampler2D values;
uniform bool isMask;
uniform mat3 screenFromWorking;
uniform bool hasTables;
uniform sampler2D table; // a line for each green and blue
uniform sampler2D curves;
out vec4 color;

vec3 decoded(vec3 value)
{
    vec3 a = abs(value);
    vec3 high = pow((a + 0.055) / 1.055, vec3(2.4));
    return sign(value) * mix(high, a / 12.92, lessThan(a, vec3(0.04045)));
}

vec3 encoded(vec3 light)
{
    vec3 a = max(light, 0);
    return mix(1.055 * pow(a, vec3(1 / 2.4)) - 0.055, a * 12.92, lessThan(a, vec3(0.0031308)));
}

vec3 throughTable(vec3 value)
{
    int nodes = textureSize(table, 0).x;
    vec3 place = value * (nodes - 1);
    ivec3 node = min(ivec3(place), nodes - 2);
    vec3 share = place - node;
    float high = max(share.r, max(share.g, share.b)), low = min(share.r, min(share.g, share.b));
    float middle = share.r + share.g + share.b - high - low;

    ivec2 red = ivec2(1, 0), green = ivec2(0, 1), blue = ivec2(0, nodes);
    ivec2 first = share.r == high ? red : share.g == high ? green : blue;
    ivec2 last = share.b == low ? blue : share.g == low ? green : red;
    ivec2 corner = node.r * red + node.g * green + node.b * blue;
    ivec2 opposite = corner + red + green + blue;
    return texelFetch(table, corner, 0).rgb * (1 - high)
        + texelFetch(table, corner + first, 0).rgb * (high - middle)
        + texelFetch(table, opposite - last, 0).rgb * (middle - low)
        + texelFetch(table, opposite, 0).rgb * low;
}

float throughCurve(vec3 value, int channel)
{
    int steps = textureSize(curves, 0).x - 2; // the last one is there twice
    float place = value[channel] * steps;
    int step = int(place);
    return mix(texelFetch(curves, ivec2(step, 0), 0)[channel],
        texelFetch(curves, ivec2(step + 1, 0), 0)[channel], place - step);
}

vec3 onScreen(vec3 light)
{
    if (!hasTables)
        return encoded(light);
    vec3 value = throughTable(encoded(min(light, 1)));
    return vec3(throughCurve(value, 0), throughCurve(value, 1), throughCurve(value, 2));
}

float value(int channel)
{
    ivec2 pixel = ivec2(gl_FragCoord.xy);
    return texelFetch(values, ivec2(isMask ? pixel.x : pixel.x * 3 + channel, pixel.y), 0).r;
}

void main()
{
    if (isMask)
        color = vec4(1, 0, 0, 1) * clamp(value(0), 0, 1);
    else
        color = vec4(onScreen(screenFromWorking * decoded(vec3(value(0), value(1), value(2)))), 1);
})";

static const char painting[] = R"(#version 330 core
uniform sampler2D picture;
uniform float opacity;
in vec2 corner;
out vec4 color;

void main()
{
    color = texture(picture, corner) * opacity;
})";

static void build(QOpenGLShaderProgram& program, const char* fragments)
{
    program.addShaderFromSourceCode(QOpenGLShader::Vertex, corners); // logs what is wrong
    program.addShaderFromSourceCode(QOpenGLShader::Fragment, fragments);
    program.link();
}

KXGLTexture::KXGLTexture(const ScreenColors::Ref& screen)
    : m_screen(screen)
    , m_context(QOpenGLContext::currentContext())
{
    build(m_conversion, conversion);
    build(m_painting, painting);
    m_noVertices.create();
}

bool KXGLTexture::isOfCurrentContext() const
{
    return m_context && m_context == QOpenGLContext::currentContext();
}

// ---- content

// Keeps the texture that is there while the size stays the same.
static bool makeTexture(
    std::unique_ptr<QOpenGLFramebufferObject>& texture, QSize size, GLenum format)
{
    if (texture && texture->size() == size)
        return true;
    texture.reset();
    GLint largest = 0;
    gl()->glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largest);
    if (size.isEmpty() || std::max(size.width(), size.height()) > largest)
        return false;

    std::ignore = kx_getGLError(); // somebody else's
    auto made = std::make_unique<QOpenGLFramebufferObject>(
        size, QOpenGLFramebufferObject::NoAttachment, GL_TEXTURE_2D, format);
    if (const auto result = kx_getGLError(); !result || !made->isValid()) {
        qWarning().noquote() << "No texture for a picture:" << (result ? "" : result.error().text);
        return false;
    }
    texture = std::move(made);
    return true;
}

// Previews are uploaded as they are: a copy, where any other format would keep the processor busy.
static bool holdsValues(const KXImage& image)
{
    return image.pixels().depth() == CV_32F
        && (image.isMask() || image.colorSpace() == ColorProfile::working());
}

static std::unique_ptr<QOpenGLFramebufferObject> makeTable(
    const std::vector<Color>& colors, int width)
{
    const QSize size(width, int(colors.size()) / width);
    std::unique_ptr<QOpenGLFramebufferObject> table;
    if (!makeTexture(table, size, GL_RGBA32F))
        return {};
    gl()->glBindTexture(GL_TEXTURE_2D, table->texture());
    gl()->glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    gl()->glTexSubImage2D(
        GL_TEXTURE_2D, 0, 0, 0, size.width(), size.height(), GL_RGB, GL_FLOAT, colors.data());
    return table;
}

bool KXGLTexture::hasTables()
{
    if (!m_table)
        m_table = makeTable(m_screen->table(), m_screen->nodes());
    if (!m_curves)
        m_curves = makeTable(m_screen->curves(), int(m_screen->curves().size()));
    return m_table && m_curves;
}

void KXGLTexture::update(const KXImage& image, QRect change)
{
    GLint framebuffer = 0, viewport[4];
    gl()->glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &framebuffer);
    gl()->glGetIntegerv(GL_VIEWPORT, viewport);

    const QSize size = image.size().toSize();
    if (!m_picture || m_picture->size() != size)
        change = QRect(QPoint(), size);
    const QSize sizeOfValues(size.width() * (image.isMask() ? 1 : 3), size.height());
    const bool hasRoom = makeTexture(m_picture, size, GL_RGBA8);
    if (hasRoom && m_conversion.isLinked() && holdsValues(image)
        && makeTexture(m_values, sizeOfValues, GL_R32F) && (!m_screen || hasTables())) {
        convert(image, change);
    } else if (hasRoom) {
        const QImage painted = paintedImage(image, m_screen);
        gl()->glBindTexture(GL_TEXTURE_2D, m_picture->texture());
        gl()->glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
        gl()->glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, size.width(), size.height(), GL_BGRA,
            GL_UNSIGNED_INT_8_8_8_8_REV, painted.constBits());
    }
    gl()->glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    gl()->glViewport(viewport[0], viewport[1], viewport[2], viewport[3]);
}

void KXGLTexture::bindTables()
{
    m_conversion.setUniformValue("table", 1);
    m_conversion.setUniformValue("curves", 2);
    gl()->glActiveTexture(GL_TEXTURE1);
    gl()->glBindTexture(GL_TEXTURE_2D, m_table->texture());
    gl()->glActiveTexture(GL_TEXTURE2);
    gl()->glBindTexture(GL_TEXTURE_2D, m_curves->texture());
    gl()->glActiveTexture(GL_TEXTURE0);
}

void KXGLTexture::convert(const KXImage& image, QRect change)
{
    const cv::Mat pixels = image.pixels();
    const int channels = pixels.channels();
    gl()->glBindTexture(GL_TEXTURE_2D, m_values->texture());
    gl()->glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    gl()->glPixelStorei(GL_UNPACK_ROW_LENGTH, int(pixels.step1()));
    gl()->glTexSubImage2D(GL_TEXTURE_2D, 0, change.x() * channels, change.y(),
        change.width() * channels, change.height(), GL_RED, GL_FLOAT,
        pixels.ptr(change.y(), change.x()));
    gl()->glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);

    m_picture->bind();
    gl()->glViewport(0, 0, m_picture->width(), m_picture->height());
    gl()->glDisable(GL_BLEND);
    gl()->glEnable(GL_SCISSOR_TEST);
    gl()->glScissor(change.x(), change.y(), change.width(), change.height());
    m_conversion.bind();
    m_conversion.setUniformValue("place", QTransform(2, 0, 0, 2, -1, -1));
    m_conversion.setUniformValue("isMask", image.isMask());
    const Matrix& colors = m_screen ? m_screen->lightFromWorking() : sRGBFromWorking;
    m_conversion.setUniformValue("screenFromWorking", QMatrix3x3(&colors.m[0][0]));
    m_conversion.setUniformValue("hasTables", m_screen != nullptr);
    if (m_screen)
        bindTables();
    const QOpenGLVertexArrayObject::Binder vertices(&m_noVertices);
    gl()->glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    gl()->glDisable(GL_SCISSOR_TEST);
    m_conversion.release();
}

void KXGLTexture::paint(const Place& place)
{
    GLint viewport[4];
    gl()->glGetIntegerv(GL_VIEWPORT, viewport);
    const int width = viewport[2], height = viewport[3];
    const GLint filter = place.isNearest ? GL_NEAREST : GL_LINEAR;
    gl()->glBindTexture(GL_TEXTURE_2D, m_picture->texture());
    gl()->glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    gl()->glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    gl()->glEnable(GL_BLEND);
    gl()->glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    gl()->glEnable(GL_SCISSOR_TEST);

    m_painting.bind();
    m_painting.setUniformValue(
        "place", place.toDevice * QTransform(2.0 / width, 0, 0, -2.0 / height, -1, 1));
    m_painting.setUniformValue("opacity", float(place.opacity));
    const QOpenGLVertexArrayObject::Binder vertices(&m_noVertices);
    for (const QRect& part : place.clip) {
        gl()->glScissor(part.x(), height - part.y() - part.height(), part.width(), part.height());
        gl()->glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    }
    m_painting.release();
    gl()->glDisable(GL_SCISSOR_TEST);
    gl()->glDisable(GL_BLEND);
    gl()->glBindTexture(GL_TEXTURE_2D, 0);
}
