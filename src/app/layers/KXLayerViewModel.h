#pragma once

#include "document/KXDocument.h"
#include "models/KXAbstractModel.h"

// A layer as its row in the list shows it. Rows stay, and show another one when layers move.
class KXLayerViewModel : public KXAbstractModel {
public:
    void setLayer(const std::shared_ptr<KXDocument>& mainModel,
        const std::shared_ptr<KXLayer>& layer, bool isChosen);
    std::shared_ptr<KXDocument> mainModel() const { return m_mainModel.lock(); }
    std::shared_ptr<KXLayer> layer() const { return m_layer.lock(); } // null once it has gone

    bool isActive() const; // the filters below the list are its
    bool isSelected() const { return isActive() || m_isChosen; } // and may be others with it
    bool isEdited() const; // a tool paints its mask
    bool isInitialLayer() const; // the photograph, at the bottom

    bool isMouseOver() const { return m_isMouseOver; }
    void setMouseOver(bool isOver);

    void enableButtonClick(); // shows the layer in the picture, or hides it

private:
    std::shared_ptr<KXImageProcessor> imageProcessor() const;

    KXWeak<KXDocument> m_mainModel;
    KXWeak<KXLayer> m_layer;
    bool m_isChosen = false, m_isMouseOver = false;
    KXObservers m_observers;
};
