#pragma once

#include "basics/KXWeak.h"
#include "menus/KXSuperMenu.h"
#include "tables/KXUIMark.h"

class KXDocument;

// The menu of the zoom button. What fits the present zoom has a check mark, also two items at once.
class KXZoomSelectionController : public KXSuperMenu {
public:
    explicit KXZoomSelectionController(const std::shared_ptr<KXDocument>& document);
    static std::shared_ptr<KXZoomSelectionController> selectionControllerWithMainModel(
        const std::shared_ptr<KXDocument>& document);

private:
    void addZoom(KXUIMark mark, const QString& title, std::function<bool()> isPresent);
    bool isPresentPercent(int percent) const;

    KXWeak<KXDocument> m_mainModel;
};
