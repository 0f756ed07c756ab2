#pragma once

#include "controls/KXButton.h"
#include "editors/KXCustomEffectViewController.h"
#include "editors/KXFilterSettings.h"

// Base for editors of effects that are worked with on the canvas, in a mode of their own. A button
// takes the effect there; it is pushed meanwhile, and a second click leaves the mode. Some have
// several ways to work there, each with its button.
class KXSegmentModeEffectViewController : public KXCustomEffectViewController {
public:
    KXButton* operationButton = nullptr;

    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

protected:
    void reloadUI() override;
    virtual quint64 modeForEffect() const = 0;
    // What is worked with on the canvas. None: the document's KXActiveFilterModel.
    virtual std::shared_ptr<KXFilterSettings> effectSettings() { return nullptr; }
    virtual std::shared_ptr<KXLayer> layerForSettings() const { return viewModel->layer(); }

    void addOperationButton(QLayout* to, const char* title, const char* picture)
    {
        addOperationButton(to, operationButton, "operationButton", title, picture);
    }
    void addOperationButton(
        QLayout* to, KXButton*& button, const char* name, const char* title, const char* picture);
    const KXButton* operationInUse() const { return m_operationInUse; } // the last one

    // An effect that needs no mode has others, and tells by modeDidChange() that work has begun or
    // ended.
    virtual void beginOperation();
    virtual void closeOperation();
    virtual bool isSubjectOfMode() const; // in the mode of its kind, or on the way there
    void modeDidChange();

private:
    void onOperation(KXButton* button);

    std::vector<KXButton*> m_operations;
    KXButton* m_operationInUse = nullptr;
    KXObservers m_modeObservers;
};
