// Asks how much grain a picture shall have, and gives it.

#include "Picture.h"

#include <QApplication>
#include <QColorSpace>
#include <QDialog>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QSlider>
#include <QStyleFactory>

#include <opencv2/imgproc.hpp>

#include <iostream>

// ---- the grain

// Each row has its own, whatever part of the picture it is made for.
static cv::Mat grainOf(const cv::Range& rows, int columns, double deviation)
{
    cv::Mat grain(rows.size() + 2, columns, CV_32F); // with the rows beside them
    for (int i = 0; i < grain.rows; ++i) {
        cv::RNG random(uint64_t(rows.start + i + 1) * 0x9e3779b97f4a7c15);
        random.fill(grain.row(i), cv::RNG::NORMAL, 0, deviation);
    }
    cv::GaussianBlur(grain, grain, {3, 3}, 0.6);
    return grain.rowRange(1, grain.rows - 1);
}

static void addGrain(cv::Mat& pixels, int strength)
{
    constexpr double most = 0.15 * 65535; // where the light is half; black and white have none
    cv::parallel_for_({0, pixels.rows}, [&](const cv::Range& rows) {
        const cv::Mat grain = grainOf(rows, pixels.cols, most * strength / 100);
        for (int y = rows.start; y < rows.end; ++y) {
            auto* pixel = pixels.ptr<cv::Vec3w>(y);
            const auto* change = grain.ptr<float>(y - rows.start);
            for (int x = 0; x < pixels.cols; ++x) {
                const float light
                    = float(pixel[x][0] + 2 * pixel[x][1] + pixel[x][2]) / (4 * 65535);
                for (int color = 0; color < 3; ++color)
                    pixel[x][color] = cv::saturate_cast<uint16_t>(
                        pixel[x][color] + change[x] * 4 * light * (1 - light));
            }
        }
    });
}

// ---- the window

static void useDarkColors()
{
    QApplication::setStyle(QStyleFactory::create("fusion"));
    QPalette colors(QColor(60, 60, 60), QColor(40, 40, 40));
    colors.setColor(QPalette::Highlight, QColor(75, 140, 200));
    QApplication::setPalette(colors);
}

static QPixmap painted(const cv::Mat& part, const QColorSpace& colors)
{
    cv::Mat pixels;
    cv::cvtColor(part, pixels, cv::COLOR_RGB2RGBA);
    QImage image(pixels.data, pixels.cols, pixels.rows, int(pixels.step), QImage::Format_RGBX64);
    image.setColorSpace(colors);
    image.convertToColorSpace(QColorSpace::SRgb);
    return QPixmap::fromImage(image);
}

// With the middle of the picture as it would be. 0: given up.
static int askForStrength(const Picture& picture)
{
    const cv::Rect all({}, picture.pixels.size());
    const cv::Rect middle(all.width / 2 - 240, all.height / 2 - 160, 480, 320);
    const cv::Mat part = picture.pixels(middle & all);
    const auto colors = QColorSpace::fromIccProfile(QByteArray::fromStdString(picture.profile()));

    QDialog window;
    window.setWindowTitle("Film Grain");
    auto* preview = new QLabel;
    auto* slider = new QSlider(Qt::Horizontal);
    auto* value = new QLabel;
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Cancel);
    auto* apply = buttons->addButton("Apply", QDialogButtonBox::AcceptRole);
    buttons->button(QDialogButtonBox::Cancel)->setIcon({});
    slider->setRange(1, 100);
    value->setMinimumWidth(value->fontMetrics().horizontalAdvance("100"));
    value->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    auto* rows = new QGridLayout(&window);
    rows->setSpacing(12);
    rows->addWidget(preview, 0, 0, 1, 3);
    rows->addWidget(new QLabel("Strength"), 1, 0);
    rows->addWidget(slider, 1, 1);
    rows->addWidget(value, 1, 2);
    rows->addWidget(buttons, 2, 0, 1, 3);
    rows->setSizeConstraint(QLayout::SetFixedSize);

    QObject::connect(slider, &QSlider::valueChanged, preview, [&](int strength) {
        cv::Mat grainy = part.clone();
        addGrain(grainy, strength);
        preview->setPixmap(painted(grainy, colors));
        value->setNum(strength);
    });
    QObject::connect(buttons, &QDialogButtonBox::accepted, &window, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, &window, &QDialog::reject);
    slider->setValue(20);
    slider->setFocus();
    apply->setDefault(true);
    return window.exec() == QDialog::Accepted ? slider->value() : 0;
}

int main(int argc, char** argv)
{
    const QApplication application(argc, argv);
    useDarkColors();
    try {
        Picture picture(argc > 1 ? argv[1] : "");
        const int strength = askForStrength(picture);
        if (strength == 0)
            return 1;
        addGrain(picture.pixels, strength);
        return picture.save() ? 0 : 2;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 2;
    }
}
