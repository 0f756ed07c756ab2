#include "pages.h"

#include "popovers/KXSuperPopoverController.h"
#include "sheets/KXFileOpenResultsWindow.h"
#include "sheets/KXLineProgressView.h"
#include "sheets/KXProgress.h"
#include "theme/theme.h"

#include <QCheckBox>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QSlider>
#include <QVBoxLayout>

namespace {

class BrushPanel : public KXBundleViewController {
protected:
    QWidget* makeView() override
    {
        auto* view = new QWidget;
        auto* rows = new QVBoxLayout(view);
        for (const char* title : {"Size", "Softness", "Opacity"}) {
            rows->addWidget(new QLabel(title));
            auto* slider = new QSlider(Qt::Horizontal);
            slider->setValue(60);
            slider->setMinimumWidth(160);
            rows->addWidget(slider);
        }
        rows->addWidget(new QCheckBox("Detect edges"));
        return view;
    }
};

struct Example {
    const char* title;
    int direction;
};
constexpr Example examples[] = {{"Right", 2}, {"Left", 4}, {"Above", 16}, {"Below", 8}};

KXSuperMenuSettings panelStyle()
{
    KXSuperMenuSettings settings;
    settings.borderColor = theme().line;
    settings.borderWidth = 1;
    settings.cornerRadius = 6;
    settings.offsetsFromPositionView = {4, 4, 4, 4};
    return settings;
}

void openPopover(QWidget* button, int direction)
{
    static std::unique_ptr<KXSuperPopoverController> popover;
    popover = std::make_unique<KXSuperPopoverController>(
        std::make_shared<BrushPanel>(), button->window());
    popover->settings = panelStyle();
    popover->presentPopoverFromRect(button->rect(), button, direction);
}

void endLater(double seconds, QWidget* window)
{
    callLater(seconds, [window = QPointer(window)] { KXProgress::endProgressForWindow(window); });
}

struct Opening {
    QString title; // of the button; in small letters the name by which it is opened
    std::function<void(QWidget* window)> open;
};
const Opening openings[] = {
    {"Progress",
        [](QWidget* window) {
            KXProgress::beginProgressForWindow(window, "Merging Brackets...");
            endLater(6, window);
        }},
    {"Percents",
        [](QWidget* window) {
            KXProgress::beginProgressWithPercentsForWindow(
                window, "Applying \"Evening over the Old Harbor\" to All Layers...");
            KXProgress::setProgress(0.42, window);
            endLater(6, window);
        }},
    {"Counter",
        [](QWidget* window) {
            KXProgress::beginProgressWithItemsCount(12, window, "Exporting Pictures...",
                [window] { KXProgress::endProgressForWindow(window); });
            for (int item = 0; item < 3; ++item)
                KXProgress::incrementCounterForWindow(window);
        }},
    {"Nested",
        [](QWidget* window) {
            KXProgress::beginProgressForWindow(window, "Loading...");
            KXProgress::beginProgressForWindow(window, "Merging Brackets...");
            endLater(3, window);
            endLater(6, window);
        }},
    {"Results",
        [](QWidget* window) {
            (new KXFileOpenResultsWindow({"Harbor at night 1.jpg", "Harbor at night 2.jpg",
                 "A picture with a name that says at great length what there is to see on it.tif"}))
                ->showInWindow(window);
        }},
    {"Window",
        [](QWidget* window) {
            auto* about = new KXSAboutWindow;
            about->setWindowTitle("About");
            (new QVBoxLayout(about))
                ->addWidget(new QLabel("A window of its own over another one."));
            about->showInWindow(window);
        }},
};

QWidget* makeLine(double progress, bool sweeps)
{
    auto* line = new KXLineProgressView;
    line->setFixedWidth(300);
    line->setProgress(progress);
    if (sweeps)
        line->forceHangAnimation();
    return line;
}

// Popovers open over the picture as a rule, which may be bright.
QWidget* makePicture(const QList<QWidget*>& buttons)
{
    QPixmap light(640, 220);
    QLinearGradient sky(0, 0, 640, 220);
    sky.setStops({{0, "#26466d"}, {0.5, "#d98e5f"}, {1, "#f7ead0"}});
    QPainter(&light).fillRect(light.rect(), sky);
    auto* picture = new QLabel;
    picture->setPixmap(light);
    picture->setFixedSize(light.size());
    auto* columns = new QHBoxLayout(picture);
    for (QWidget* button : buttons)
        columns->addWidget(button);
    return picture;
}

QWidget* makePage()
{
    auto* page = new QWidget;
    auto* rows = new QVBoxLayout(page);
    rows->setSpacing(2 * theme().margin);
    QList<QWidget*> popovers, sheets;
    for (const auto& [title, direction] : examples) {
        auto* button = new QPushButton(title);
        button->setObjectName(title);
        button->setFixedWidth(120);
        QObject::connect(button, &QPushButton::clicked, button,
            [button, wished = direction] { openPopover(button, wished); });
        popovers << button;
    }
    for (const auto& [title, open] : openings) {
        auto* button = new QPushButton(title);
        button->setFixedWidth(120);
        QObject::connect(
            button, &QPushButton::clicked, button, [=, act = open] { act(button->window()); });
        sheets << button;
    }
    rows->addWidget(galleryGroup("Popovers", {makePicture(popovers)}));
    rows->addWidget(galleryGroup("Sheets and windows", sheets));
    rows->addWidget(galleryGroup("Progress: begun, halfway, done, and where nothing moves",
        {makeLine(0.02, false), makeLine(0.5, false), makeLine(1, false), makeLine(1, true)}));
    rows->addStretch();
    return page;
}

void open(QWidget* page, const QString& name)
{
    if (name == "popover")
        openPopover(page->findChild<QWidget*>("Right"), 2);
    for (const auto& [title, act] : openings) {
        if (name == title.toLower())
            act(page->window());
    }
}

const bool added = addGalleryPage({"Popovers and sheets", makePage, open});

}
