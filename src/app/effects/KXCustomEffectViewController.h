#pragma once

#include "controllers/KXContainer.h"
#include "effects/KXEffectViewController.h"
#include "views/KXAbstractBackgroundView.h"

// Base for editors with controls in places of their own. They make a container for each, and name
// the parameter that stands in it.
class KXCustomEffectViewController : public KXEffectViewController {
public:
    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

    bool isSelected() const { return m_isSelected; } // its layer's mask is being edited
    virtual void setSelected(bool isSelected); // shows a frame

protected:
    // Those of the effect and of all in its layer, by identifier. The last one of a name counts.
    const QMap<QString, std::shared_ptr<KXEffectParameter>>& paramDict();
    std::shared_ptr<KXParamViewController> paramViewControllerForIdentifier(
        const QString& identifier) const; // null before it stands anywhere

    // Again after each change of the view model. Nothing for an unknown parameter.
    void configureContainer(KXContainer* container, const QString& forParamIdentifier);

    void effectViewModelEditedLayerDidChange(KXEffectViewModel* model) override;

private:
    void addParametersFromLayer(const KXLayer& layer);
    void validateSelection();

    bool m_isSelected = false;
    QPointer<KXAbstractBackgroundView> m_selectionFrame; // made when first selected
    QMap<QString, std::shared_ptr<KXEffectParameter>> m_paramDict; // empty: to be made
    QMap<QString, std::shared_ptr<KXParamViewController>> m_paramControllers;
};
