#pragma once

#include "controllers/KXContainer.h"
#include "editors/KXEffectViewController.h"
#include "sliders/KXSSliderView.h"
#include "views/KXAbstractBackgroundView.h"

// Base for editors with controls of their own, among them places where a parameter stands as it
// does in a list.
class KXCustomEffectViewController : public KXEffectViewController {
public:
    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

    bool isSelected() const { return !m_selectionFrame.isNull(); } // its layer's mask is being edited
    virtual void setSelected(bool isSelected); // shows a frame

protected:
    // Those of the effect and of all in its layer, by identifier. The last one of a name counts.
    const QMap<QString, std::shared_ptr<KXEffectParameter>>& paramDict();
    std::shared_ptr<KXParamViewController> paramViewControllerForIdentifier(
        const QString& identifier) const; // null before it stands anywhere
    KXSSliderView* sliderOf(const QString& identifier) const; // null also for other controls

    // Once, while the view is made. Stays empty for an unknown parameter.
    void addContainer(QLayout* to, const QString& forParamIdentifier);

    // The effect is another one, or a value has changed. There is a view.
    virtual void updateUI() { }

    void reloadUI() override;
    void effectViewModelEffectParameterDidChange(
        KXEffectViewModel* model, std::shared_ptr<KXEffectParameter> changed) override;
    void effectViewModelEditedLayerDidChange(KXEffectViewModel* model) override;

private:
    void configureContainer(KXContainer* container, const QString& forParamIdentifier);
    void addParametersFromLayer(const KXLayer& layer);
    void validateSelection();

    QPointer<KXAbstractBackgroundView> m_selectionFrame; // while it is selected
    QMap<QString, std::shared_ptr<KXEffectParameter>> m_paramDict; // empty: to be made
    QMap<QString, KXContainer*> m_containers; // by parameter, as the next ones
    QMap<QString, std::shared_ptr<KXParamViewController>> m_paramControllers;
};
