#include "editors/KXSegmentModeEffectViewController.h"
#include "EffectEditorTest.h"
#include "editors/KXActiveFilterModel.h"

#include <QTest>

namespace {

// One of these has settings of its own, the other leaves them to the document.
template <KXMode mode, bool hasSettings> class Editor : public KXSegmentModeEffectViewController {
protected:
    QWidget* makeView() override
    {
        auto* view = new QWidget;
        addOperationButton(new QHBoxLayout(view), "Place", "hand");
        return view;
    }
    quint64 modeForEffect() const override { return mode; }
    std::shared_ptr<KXFilterSettings> effectSettings() override
    {
        return hasSettings ? std::make_shared<KXFilterSettings>() : nullptr;
    }
};
using VignetteEditor = Editor<KXModeVingette, true>;
using GradientEditor = Editor<KXModeAdjGradient, false>;

class KXSegmentModeEffectViewControllerTest : public EffectEditorTest {
protected:
    KXSegmentModeEffectViewControllerTest() { state->transitStartWithRelease(KXModeHand); }

    void showEffect(KXSegmentModeEffectViewController& editor, const QString& filterName)
    {
        editorOf(filterName);
        editor.view();
        editor.setViewModel(
            std::make_shared<KXEffectViewModel>(document, filter, filter->effects().front()));
    }

    const std::shared_ptr<KXAppStateService> state = document->appState();
};

}

TEST_F(KXSegmentModeEffectViewControllerTest, TakesItsEffectToTheCanvas)
{
    VignetteEditor first, second;
    GradientEditor gradient;
    showEffect(first, "Vignette");
    showEffect(second, "Vignette");
    const auto secondFilter = filter;
    showEffect(gradient, "AdjustableGradient");

    first.operationButton->click();
    EXPECT_EQ(state->currentMode(), KXModeVingette);
    second.operationButton->click();
    EXPECT_EQ(state->currentMode(), KXModeVingette);
    EXPECT_EQ(state->effectSettings<KXFilterSettings>()->layer.lock(), secondFilter);
    EXPECT_FALSE(first.operationButton->isChecked());
    EXPECT_TRUE(second.operationButton->isChecked());

    gradient.operationButton->click();
    EXPECT_EQ(
        state->settings<KXActiveFilterModel>()->topBottomEffect.lock(), filter->effects().front());
    EXPECT_FALSE(second.operationButton->isChecked());
    EXPECT_TRUE(gradient.operationButton->isChecked());
    gradient.operationButton->click();
    EXPECT_EQ(state->currentMode(), KXModeHand);
    EXPECT_FALSE(gradient.operationButton->isChecked());
    EXPECT_FALSE(state->currentModeFilterSettings);
}

TEST_F(KXSegmentModeEffectViewControllerTest, WaitsForTheModeBefore)
{
    VignetteEditor editor;
    showEffect(editor, "Vignette");
    ASSERT_TRUE(state->transitStart(KXModeBrush));
    editor.operationButton->click();
    EXPECT_FALSE(editor.operationButton->isChecked());
    state->transitRelease();
    EXPECT_EQ(state->currentMode(), KXModeBrush);

    state->transitStartWithRelease(KXModeCrop);
    EXPECT_FALSE(editor.operationButton->isEnabled());
}
