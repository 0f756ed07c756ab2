#include "scenes.h"

#include "light/Color.h"
#include "negative.h"
#include "picturefiles/KXImageUtils.h"
#include "pictures/KXImage.h"

#include <QDir>
#include <QFile>

#include <opencv2/imgproc.hpp>

#include <tbb/parallel_for.h>

static constexpr int width = 6000, height = 4000;

// Random detail of every size, as in leaves, stones and clouds: mean 0, deviation about 1.
static cv::Mat detail(int seed)
{
    cv::Mat sum(height, width, CV_32FC1, cv::Scalar(0));
    cv::RNG random(seed);
    for (int cell = 1024; cell >= 2; cell /= 2) {
        cv::Mat octave(height / cell + 2, width / cell + 2, CV_32FC1);
        random.fill(octave, cv::RNG::NORMAL, 0, 0.35);
        cv::resize(octave, octave, sum.size(), 0, 0, cv::INTER_CUBIC);
        sum += octave;
    }
    return sum;
}

// Linear sRGB light of a landscape: sky, hills and a sunlit meadow, with the noise of a sensor.
static cv::Mat landscape()
{
    const cv::Mat clouds = detail(1), ground = detail(2);
    cv::Mat light(height, width, CV_32FC3);
    tbb::parallel_for(0, height, [&](int y) {
        cv::RNG random(y + 1);
        for (int x = 0; x < width; ++x) {
            const double depth = double(y) / height;
            const double horizon = 0.45 + 0.05 * std::sin(x / 700.0) + 0.02 * std::sin(x / 170.0);
            const float cloud = smoothstep(0, 1.5f, clouds.at<float>(y, x));
            const float leaf = std::exp2(0.6f * ground.at<float>(y, x));
            const Color sky = mix(Color{0.10f, 0.22f, 0.50f}, Color{0.85f, 0.85f, 0.82f}, cloud);
            const Color field = Color{0.10f, 0.16f, 0.04f} * leaf * float(0.5 + depth);
            const Color color
                = mix(sky, field, smoothstep(-0.002f, 0.002f, float(depth - horizon)));
            const auto noisy = [&](float value) {
                return std::max(
                    0.f, value + float(random.gaussian(0.004 + 0.01 * std::sqrt(value))));
            };
            light.at<cv::Vec3f>(y, x) = {noisy(color.r), noisy(color.g), noisy(color.b)};
        }
    });
    return light;
}

static void writeJpeg(const cv::Mat& light, const QString& path)
{
    cv::Mat codes(height, width, CV_8UC3);
    tbb::parallel_for(0, height, [&](int y) {
        for (int i = 0; i < 3 * width; ++i)
            codes.ptr(y)[i] = uchar(255 * clamped(encoded(light.ptr<float>(y)[i])) + 0.5f);
    });
    KXImageUtils::writeImage(std::make_shared<KXImage>(codes, ColorProfile::sRGB()), path,
        "public.jpeg", {{"Quality", 0.93}}, {});
}

QString jpegPicture()
{
    const QString path = QDir::tempPath() + "/lyrafen-landscape.jpg";
    if (!QFile::exists(path))
        writeJpeg(landscape(), path);
    return path;
}

QStringList bracketPictures(int count, bool isHandHeld)
{
    QStringList paths;
    cv::Mat light;
    for (int i = 0; i < count; ++i) {
        const int steps = i - (count - 1) / 2;
        const bool isMoved = isHandHeld && steps != 0;
        paths.append(QDir::tempPath()
            + QString("/lyrafen-bracket%1%2.jpg").arg(steps).arg(isMoved ? "-moved" : ""));
        if (QFile::exists(paths.back()))
            continue;
        if (light.empty())
            light = landscape();
        cv::Mat seen = light * std::exp2(2 * steps);
        if (isMoved) {
            const cv::Matx23d movement(1, 0.002 * steps, 13.4 * steps, -0.002 * steps, 1, -7.7);
            cv::warpAffine(seen, seen, movement, seen.size(), cv::INTER_LINEAR, cv::BORDER_REFLECT);
        }
        writeJpeg(seen, paths.back());
    }
    return paths;
}

QString cameraPicture()
{
    const QString path = QDir::tempPath() + "/lyrafen-landscape.dng";
    if (QFile::exists(path))
        return path;
    const cv::Mat light = landscape();
    std::vector<quint16> sensor(size_t(width) * height);
    tbb::parallel_for(0, height, [&](int y) {
        for (int x = 0; x < width; ++x) {
            const auto& color = light.at<cv::Vec3f>(y, x);
            sensor[size_t(y) * width + x] = negative::number(x, y, {color[0], color[1], color[2]});
        }
    });
    QFile file(path);
    if (file.open(QIODevice::WriteOnly))
        file.write(tiffBytes(negative::entries(width, height),
            QByteArray(reinterpret_cast<const char*>(sensor.data()), sensor.size() * 2)));
    return path;
}
