#pragma once

#include "controls/KXButton.h"
#include "effects/KXCustomEffectViewController.h"
#include "effects/KXFilterSettings.h"

// Base for editors of effects that are worked with on the canvas, in a mode of their own. A button
// takes the effect there; it is pushed meanwhile, and a second click leaves the mode.
class KXSegmentModeEffectViewController : public KXCustomEffectViewController {
public:
    KXButton* operationButton = nullptr;

    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

protected:
    void reloadUI() override { modeDidChange(); }
    virtual quint64 modeForEffect() const = 0;
    // What is worked with on the canvas. None: the document's KXActiveFilterModel.
    virtual std::shared_ptr<KXFilterSettings> effectSettings() { return nullptr; }
    virtual std::shared_ptr<KXLayer> layerForSettings() const { return viewModel->layer(); }

    void addOperationButton(QLayout* to, const char* title, const char* picture);

private:
    void onOperation();
    void beginOperation();
    void closeOperation();
    bool isSubjectOfMode() const; // in the mode of its kind, or on the way there
    void modeDidChange();

    KXObservers m_modeObservers;
};
