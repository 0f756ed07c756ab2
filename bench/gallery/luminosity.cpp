// The zones of light of a mask, which have no place in the program yet.

#include "pages.h"

#include "theme/theme.h"
#include "tools/masks/KXLuminocityMaskNumbersBarView.h"
#include "tools/masks/KXLuminocityMaskToolController.h"
#include "views/KXAbstractBackgroundView.h"

#include <QVBoxLayout>

// The page keeps only the view, so the controllers are held in a static list until the program
// ends. The reference stays good while the list grows, because the list moves pointers and not the
// controllers.
static QWidget* strip(const QList<int>& zones)
{
    static std::vector<std::unique_ptr<KXLuminocityMaskToolController>> controllers;
    auto& controller
        = *controllers.emplace_back(std::make_unique<KXLuminocityMaskToolController>());
    auto* background = new KXAbstractBackgroundView;
    background->setBackgroundColor(theme().panel);
    auto* row = new QVBoxLayout(background);
    row->addWidget(controller.view());
    controller.numbersBarView->setEnabledNumbers(zones);
    return background;
}

static QWidget* makePage()
{
    auto* page = new QWidget;
    auto* rows = new QVBoxLayout(page);
    rows->setSpacing(theme().margin);
    rows->addWidget(galleryGroup("No zone", {strip({})}));
    // Two pairs of neighbours and one zone alone, next to the strip above with none enabled.
    rows->addWidget(galleryGroup("Some", {strip({0, 1, 4, 5, 10})}));
    rows->addStretch();
    return page;
}

// No open function is given, so --open has no effect on this page.
static const bool registered = addGalleryPage({"Luminosity", makePage});
