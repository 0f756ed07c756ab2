#include "canvas/KXPreviewLayer.h"
#include "canvas/KXPreviewGLLayer.h"
#include "largestDifference.h"

#include "measuredProfile.h"
#include "pictures/KXImage.h"

#include <QOffscreenSurface>
#include <QOpenGLFunctions>
#include <QOpenGLPaintDevice>
#include <QPainter>

// Soft colors, some of them beyond what a screen shows, with another one in each corner.
static std::shared_ptr<KXImage> makePicture(QSize size, float brightness = 1)
{
    cv::Mat pixels(size.height(), size.width(), CV_32FC3);
    for (int y = 0; y < pixels.rows; ++y)
        for (int x = 0; x < pixels.cols; ++x) {
            const float right = float(x) / pixels.cols, down = float(y) / pixels.rows;
            pixels.at<cv::Vec3f>(y, x)
                = cv::Vec3f(right * 1.2f, 0.6f - 0.4f * down, down - 0.1f) * brightness;
        }
    return std::make_shared<KXImage>(pixels, ColorProfile::working());
}

static std::shared_ptr<KXImage> makeMask(QSize size, int depth = CV_32F)
{
    cv::Mat pixels(size.height(), size.width(), CV_32FC1);
    for (int y = 0; y < pixels.rows; ++y)
        for (int x = 0; x < pixels.cols; ++x)
            pixels.at<float>(y, x) = float(x + y) / (pixels.rows + pixels.cols);
    pixels.convertTo(pixels, depth, depth == CV_8U ? 255 : 1);
    return std::make_shared<KXImage>(pixels, ColorProfile::working());
}

static constexpr QSize sizeOfScreen(120, 100);

static void paintScene(QPainter& painter, const SceneLayer& scene)
{
    painter.fillRect(QRect(QPoint(), sizeOfScreen), QColor(40, 80, 120));
    painter.setTransform({1, 0, 0, -1, 0, qreal(sizeOfScreen.height())});
    painter.setClipRect(4, 3, 100, 90);
    painter.setOpacity(0.75);
    scene.paint(painter);
    painter.fillRect(2, 2, 9, 9, Qt::yellow); // the painter goes on as before
}

static QImage paintedWithoutOpenGL(const SceneLayer& scene)
{
    QImage screen(sizeOfScreen, QImage::Format_RGB32);
    QPainter painter(&screen);
    paintScene(painter, scene);
    return screen;
}

// A screen of OpenGL without a window.
class OpenGLScreen {
public:
    OpenGLScreen()
    {
        QSurfaceFormat format;
        format.setVersion(3, 3);
        format.setProfile(QSurfaceFormat::CoreProfile);
        m_context.setFormat(format);
        m_surface.setFormat(format);
        m_surface.create();
        if (!m_context.create() || !m_context.makeCurrent(&m_surface)
            || m_context.format().version() < std::pair(3, 3))
            return;
        m_pixels = std::make_unique<QOpenGLFramebufferObject>(
            sizeOfScreen, QOpenGLFramebufferObject::CombinedDepthStencil);
        m_device = std::make_unique<QOpenGLPaintDevice>(sizeOfScreen);
    }

    bool exists() const { return m_pixels != nullptr; }

    QImage painted(const SceneLayer& scene)
    {
        m_pixels->bind();
        QPainter painter(m_device.get());
        paintScene(painter, scene);
        painter.end();
        return m_pixels->toImage().convertToFormat(QImage::Format_RGB32);
    }

private:
    QOffscreenSurface m_surface;
    QOpenGLContext m_context;
    std::unique_ptr<QOpenGLFramebufferObject> m_pixels;
    std::unique_ptr<QOpenGLPaintDevice> m_device;
};

// The eight ways in which a picture may have been stored.
static const QTransform orientations[]
    = {{}, {-1, 0, 0, 1, 0, 0}, {-1, 0, 0, -1, 0, 0}, {1, 0, 0, -1, 0, 0}, {0, -1, -1, 0, 0, 0},
        {0, -1, 1, 0, 0, 0}, {0, 1, 1, 0, 0, 0}, {0, 1, -1, 0, 0, 0}};

TEST(KXPreviewLayer, LooksTheSameWithAndWithoutOpenGL)
{
    OpenGLScreen screen;
    if (!screen.exists())
        GTEST_SKIP() << "There is no OpenGL 3.3 here";

    const struct {
        const char* what;
        std::shared_ptr<KXImage> image, patch;
        ScreenColors::Ref colors{};
    } cases[] = {
        {"picture on a wide screen", makePicture({64, 48}), makePicture({20, 10}, 0.5),
            ScreenColors::fromICC(ColorProfile::withCode(3)->icc())},
        {"picture on a measured screen", makePicture({64, 48}), makePicture({20, 10}, 0.5),
            ScreenColors::fromICC(measuredProfile(true))},
        {"picture", makePicture({64, 48}), makePicture({20, 10}, 0.5)},
        {"picture of another profile", makePicture({64, 48})->converted(1, 8),
            makePicture({20, 10}, 0.5)},
        {"mask", makeMask({64, 48}), makeMask({20, 10})},
        {"mask of 8 bits", makeMask({64, 48}, CV_8U), makeMask({20, 10})},
    };
    KXPreviewLayer plain;
    KXPreviewGLLayer accelerated;
    KXPreviewLayerProtocol* const layers[] = {&plain, &accelerated};
    for (const auto& [what, image, patch, colors] : cases) {
        for (KXPreviewLayerProtocol* layer : layers) {
            layer->updateWithImage(image->converted(0, 0)); // patches go into its pixels
            layer->setScreenColors(colors);
        }
        for (const double magnification : {1.0, 0.85, 4.0})
            for (const QTransform& orientation : orientations) {
                for (KXPreviewLayerProtocol* layer : layers) {
                    layer->setBounds({0, 0, 64, 48});
                    layer->setTransform(
                        orientation * QTransform::fromScale(magnification, magnification));
                    layer->setPosition({60.2, 49.7});
                    layer->setMagnificationFilterNearest(magnification > 1);
                }
                EXPECT_LE(
                    largestDifference(paintedWithoutOpenGL(plain), screen.painted(accelerated)), 3)
                    << what << " in orientation " << &orientation - orientations + 1 << " at "
                    << magnification;
                for (KXPreviewLayerProtocol* layer : layers)
                    layer->updateWithImage(patch, {26.4, 20.3, 19, 9});
            }
    }
}

TEST(KXPreviewLayer, OutlivesTheContextAndTheOtherWayRound)
{
    auto layer = std::make_unique<KXPreviewGLLayer>();
    layer->setFrame({10, 10, 64, 48});
    layer->updateWithImage(makePicture({64, 48}));
    const QImage expected = paintedWithoutOpenGL(*layer);
    for (int time = 0; time < 2; ++time) {
        OpenGLScreen screen;
        if (!screen.exists())
            GTEST_SKIP() << "There is no OpenGL 3.3 here";
        EXPECT_LE(largestDifference(screen.painted(*layer), expected), 2) << time;
        const OpenGLScreen another;
        if (time == 1)
            layer.reset();
    }
}

TEST(KXPreviewLayer, PatchesOnlyWhatItShows)
{
    const auto white = std::make_shared<KXImage>(
        cv::Mat(4, 4, CV_32FC3, cv::Scalar::all(1)), ColorProfile::working());
    const struct {
        const char* what;
        std::shared_ptr<KXImage> patch;
        QRectF rect;
        QRect changed; // from the top left
        QRectF redrawn; // with a pixel around it, at twice the size
    } cases[] = {
        {"inside", white, {2, 1, 4, 4}, {2, 3, 4, 4}, {2, 0, 12, 12}},
        {"fractions", white, {2.5, 1.5, 3, 3}, {2, 3, 4, 4}, {2, 0, 12, 12}},
        {"over the lower left corner", white, {-3, -2, 4, 4}, {0, 6, 1, 2}, {-2, -2, 6, 8}},
        {"over the upper right corner", white, {8, 7, 4, 4}, {8, 0, 2, 1}, {14, 12, 8, 6}},
        {"outside", white, {10, 0, 4, 4}, {}, {}},
        {"a mask", makeMask({4, 4}), {2, 1, 4, 4}, {}, {}},
        {"nothing", nullptr, {2, 1, 4, 4}, {}, {}},
    };
    for (const auto& [what, patch, rect, changed, redrawn] : cases) {
        const auto picture = std::make_shared<KXImage>(
            cv::Mat(8, 10, CV_32FC3, cv::Scalar::all(0)), ColorProfile::working());
        KXPreviewLayer layer;
        layer.setFrame({0, 0, 20, 16});
        layer.updateWithImage(picture);
        QRectF needed;
        layer.needsDisplayBlock = [&](QRectF place) { needed = place; };
        layer.updateWithImage(patch, rect);
        EXPECT_EQ(needed, redrawn) << what;

        QImage expected(10, 8, QImage::Format_RGB32);
        expected.fill(Qt::black);
        QPainter(&expected).fillRect(changed, Qt::white);
        EXPECT_EQ(picture->CGImage(), expected) << what;
    }
}
