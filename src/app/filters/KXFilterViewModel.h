#pragma once

#include "filters/KXFilterModel.h"
#include "models/KXAbstractModel.h"

class KXFilterViewModel;

class KXFilterViewModelObservingProtocol : public KXModelObserver {
public:
    virtual void filterViewModelDidChangeExpandedStatus(KXFilterViewModel*) { }
};

// The state of a filter's row in the list: its header and the sliders below show it.
class KXFilterViewModel : public KXAbstractViewModel, private KXFilterModelCommonObserving {
public:
    KXFilterViewModel();

    const std::shared_ptr<KXFilterModel> model = std::make_shared<KXFilterModel>();

    // Remembered for all filters of a kind.
    bool isExpanded() const { return m_isExpanded; }
    void setExpanded(bool isExpanded);
    void switchExpanded(); // may close the others

    bool isMouseOver() const { return m_isMouseOver; }
    void setMouseOver(bool isOver) { change(m_isMouseOver, isOver); }
    bool isMenuOpen() const { return m_isMenuOpen; }
    void setMenuOpen(bool isOpen) { change(m_isMenuOpen, isOpen); }

private:
    void change(bool& state, bool value);
    void handleChangesWith(KXAbstractModel*) override;
    void filterModelCollapseAllFilters(KXFilterModel*) override { setExpanded(false); }
    void filterModelExpandAllFilters(KXFilterModel*) override { setExpanded(true); }
    void filterModelSingleViewMode(KXFilterModel*) override;

    std::shared_ptr<KXLayer> m_layer; // whose expansion was looked up
    bool m_isExpanded = true, m_isMouseOver = false, m_isMenuOpen = false;
};
