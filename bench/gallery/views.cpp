#include "pages.h"

#include "controllers/KXCollapsedContainer.h"
#include "theme/theme.h"
#include "views/KXBackgroundView.h"
#include "views/KXBlurView.h"
#include "views/KXProgressInfoIndicator.h"
#include "views/KXSSpinner.h"

#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QVBoxLayout>

static QPixmap evening()
{
    QPixmap picture(300, 200);
    QPainter painter(&picture);
    QLinearGradient sky(0, 0, 0, 200);
    sky.setStops({{0, QColor("#27476e")}, {0.6, QColor("#e8a87c")}, {1, QColor("#3b2c35")}});
    painter.fillRect(picture.rect(), sky);
    return picture;
}

static QWidget* makeSpinners()
{
    auto* view = new QWidget;
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins({});
    columns->setSpacing(12);
    columns->setAlignment(Qt::AlignLeft);
    for (const int side : {16, 20, 32, 48}) {
        auto* spinner = new KXSSpinner;
        spinner->setFixedSize(side, side);
        spinner->startAnimation();
        columns->addWidget(spinner);
    }
    return view;
}

static QWidget* makePictures()
{
    auto* view = new QWidget;
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins({});
    columns->setSpacing(12);
    for (const auto mode :
        {KXBackgroundView::Stretch, KXBackgroundView::Fit, KXBackgroundView::Fill}) {
        auto* picture = new KXBackgroundView;
        picture->setFixedSize(160, 160);
        picture->setBackgroundColor(theme().field);
        picture->setBackgroundImage(evening());
        picture->setContentMode(mode);
        picture->applyGradient = mode == KXBackgroundView::Fill;
        picture->drawsSelectionFrame = mode == KXBackgroundView::Fit;
        columns->addWidget(picture);
    }
    columns->addStretch();
    return view;
}

static QWidget* makeOptionPanel()
{
    auto* panel = new KXBlurView;
    panel->setBackgroundColor(theme().raised);
    panel->setBorderColor(theme().line);
    panel->setFixedSize(360, 44);
    return panel;
}

static QWidget* makeSection()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    auto* button = new QPushButton("Fold");
    auto* section = new KXCollapsedContainer;
    auto* content = new KXAbstractBackgroundView;
    content->setBackgroundColor(theme().field);
    content->setFixedHeight(60);
    section->addContentView(content);
    section->setVisible(true);
    QObject::connect(button, &QPushButton::clicked, section,
        [section] { section->setVisible(!section->isVisible(), true); });
    rows->addWidget(button, 0, Qt::AlignLeft);
    rows->addWidget(section);
    return view;
}

static QWidget* makePage()
{
    auto* page = new QWidget;
    auto* rows = new QVBoxLayout(page);
    rows->setSpacing(20);
    rows->addWidget(galleryGroup("Spinners", {makeSpinners()}));
    rows->addWidget(galleryGroup("Pictures: stretched, fitted, filling", {makePictures()}));
    rows->addWidget(galleryGroup("Panel of a tool", {makeOptionPanel()}));
    rows->addWidget(galleryGroup("Section", {makeSection()}));
    rows->addStretch();
    return page;
}

static const bool isRegistered = addGalleryPage(
    {"Views", makePage, [](QWidget* page, const QString& name) {
         if (name == "busy")
             KXProgressInfoIndicator::showProgressForView(page, "Image processing...");
     }});
