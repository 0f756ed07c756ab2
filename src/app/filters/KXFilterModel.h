#pragma once

#include "document/KXDocument.h"
#include "models/KXAbstractModel.h"

class KXFilterModel;

// What happens to a filter beside the changes that every observer of a model hears of. The last
// one: from now on only one filter is open at a time.
class KXFilterModelCommonObserving : public KXModelObserver {
public:
    virtual void filterModelCollapseAllFilters(KXFilterModel*) { }
    virtual void filterModelExpandAllFilters(KXFilterModel*) { }
    virtual void filterModelSingleViewMode(KXFilterModel*) { }
};

// One filter of the active layer: what its row shows and what can be done with it. The row keeps
// its model and points it at another filter when the list changes. Without a filter all questions
// are answered with no.
class KXFilterModel : public KXAbstractModel {
public:
    std::shared_ptr<KXDocument> mainModel() const { return m_mainModel.lock(); }
    void setMainModel(const std::shared_ptr<KXDocument>& document);
    std::shared_ptr<KXLayer> layer() const { return m_layer; }
    void setLayer(std::shared_ptr<KXLayer> layer);

    QString identifier() const { return m_layer ? m_layer->identifier() : QString(); }
    QString filterName() const { return m_layer ? m_layer->name() : QString(); }
    QString blendName() const; // empty while it mixes as usual
    bool layerEnabled() const { return m_layer && m_layer->isEnabled(); }
    bool changesPicture() const; // of the development: anything in it is changed
    bool canReset() const;
    bool canDuplicate() const;
    bool canDrawMask() const; // only where it is on and isn't painted itself
    bool isMaskEdited() const; // a tool draws it
    bool isSingleViewMode() const;
    bool isDevelopFilter() const; // develops the picture, and is always the first

    void switchEnable();
    void resetFilter(); // to what it is in a new picture
    void removeFilter();
    void duplicateFilter(); // right after this one
    void collapseAllFilters(); // only where one filter is open at a time

private:
    std::shared_ptr<KXImageProcessor> processor() const;
    void observeLayer();
    void observeEffectsOf(const std::shared_ptr<KXLayer>& layer); // with those of its steps
    void layerDidChange();
    void observeDocument();
    void transitDidEnd();

    KXWeak<KXDocument> m_mainModel;
    std::shared_ptr<KXLayer> m_layer;
    bool m_changedPicture = false; // as last told
    KXObservers m_layerObservers, m_documentObservers;
};
