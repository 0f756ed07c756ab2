#pragma once

#include "basics/KXWeak.h"
#include "controls/KXButton.h"
#include "notifications/KXObservers.h"
#include "views/KXAbstractBackgroundView.h"

class KXDocument;
class KXZoomSelectionController;

// Above the canvas: how the picture of a document is looked at.
class CanvasBar : public KXAbstractBackgroundView {
public:
    explicit CanvasBar(QWidget* parent = nullptr);

    KXButton* const zoomButton; // opens the zoom menu
    KXButton* const compareButton;
    KXButton* const quickCompareButton; // compares while it is held

    void setDocument(const std::shared_ptr<KXDocument>& document); // null: all is disabled

private:
    void react(qint64 mark);
    void validate();

    KXWeak<KXDocument> m_document;
    std::shared_ptr<KXZoomSelectionController> m_zoomMenu;
    KXObservers m_observers;
};
