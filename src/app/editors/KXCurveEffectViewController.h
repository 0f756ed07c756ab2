#pragma once

#include "canvas/KXHistogramView.h"
#include "controls/KXButton.h"
#include "editors/HistoryGesture.h"
#include "editors/KXCurveView.h"
#include "editors/KXEffectViewController.h"

// The tone curves of a picture: one for all colors and one for each. Behind the one that is edited
// lie the others and the histogram of what they work on.
class KXCurveEffectViewController : public KXEffectViewController {
public:
    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

    KXButton *rgbButton = nullptr, *redButton = nullptr, *greenButton = nullptr,
             *blueButton = nullptr;
    KXHistogramView* histogramView = nullptr;
    KXCurveView* curveView = nullptr;

protected:
    QWidget* makeView() override;
    void viewDidAppear() override { updateHistogram(); }
    void reloadUI() override;

private:
    void addChannelButton(QLayout* columns, KXButton*& button, const char* name, int channel);
    QWidget* makeCurves();
    void selectCurve(int channel);
    void validateSourceCurve();
    void curveChanged();
    void imageDidChange();
    void updateHistogram();
    void effectViewModelEffectParameterDidChange(
        KXEffectViewModel*, std::shared_ptr<KXEffectParameter>) override;

    int m_sourceCurveIndex = 0; // of the effect's parameters
    bool m_isWriting = false;
    HistoryGesture m_gesture;
    KXObservers m_documentObservers;
    KXDelayedCall m_histogramUpdate;
};
