#pragma once

#include "controllers/KXAbstractViewController.h"
#include "editors/KXEffectParametersPopupMenuGroupsViewController.h"
#include "editors/KXEffectParametersPresetsViewController.h"
#include "editors/KXEffectParametersTabGroupsViewController.h"

// Shows all parameters of an effect below each other. Base for the editors of effects that show
// them in their own way: those make their own view and fill it in reloadUI().
class KXEffectViewController : public KXAbstractViewController<KXEffectViewModel>,
                               public KXEffectViewModelObservingProtocol {
public:
    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

protected:
    QWidget* makeView() override;
    void reloadUI() override;
    void effectViewModelEffectParameterDidChange(
        KXEffectViewModel* model, std::shared_ptr<KXEffectParameter> changed) override;

private:
    using Part = std::shared_ptr<KXAbstractViewController<KXEffectViewModel>>;

    void makeRows(const KXImageEffect& effect);
    template <class Controller> void addPart();
    void addTitle(const QString& title);
    void addSeparator();

    std::vector<Part> m_parts; // presets and groups
    std::vector<ParameterColumn*> m_columns; // one for each other group, the last for the rest
};
