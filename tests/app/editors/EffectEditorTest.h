#pragma once

#include "editors/KXContinuousParamViewController.h"
#include "editors/KXEffectViewController.h"
#include "editors/KXFiltersVCFactory.h"
#include "layers/KXIPEffectsProvider.h"
#include "loadedPicture.h"

// The editors of a filter's effects, as the filter list makes them.
class EffectEditorTest : public testing::Test {
protected:
    EffectEditorTest()
    {
        processor->setHistoryManager(document->historyManager());
        document->setImageProcessor(processor);
    }

    // In the picture; its first effect's editor.
    std::shared_ptr<KXEffectViewController> editorOf(const QString& filterName)
    {
        const auto layer = processor->activeLayer();
        filter = processor->effectsProvider()->makeAdjustmentLayerWithIdentifier(
            filterName + "AdjustmentLayer", layer);
        layer->addLayer(filter);
        return editorOf(filter->effects().front());
    }
    std::shared_ptr<KXEffectViewController> editorOf(const std::shared_ptr<KXImageEffect>& effect)
    {
        const auto editor = KXFiltersVCFactory::filterVCForIdentifier(effect->identifier());
        editor->setViewModel(std::make_shared<KXEffectViewModel>(document, filter, effect));
        editor->view()->show();
        return editor;
    }
    std::shared_ptr<KXEffectParameter> parameter(const QString& name) const
    {
        return filter->effects().front()->parameterWithIdentifier(name);
    }

    // What stands in an editor from top to bottom, each by its class or text.
    template <class W = QWidget> static W* find(KXBundleViewController& editor, const char* name)
    {
        return dynamic_cast<W*>(editor.view()->findChild<QWidget*>(name));
    }
    static QStringList sliderTitles(KXBundleViewController& editor)
    {
        QStringList titles;
        for (QWidget* view : editor.view()->findChildren<QWidget*>("sliderView"))
            titles << dynamic_cast<KXSSliderView*>(view)->titleString();
        return titles;
    }
    static KXSSliderView& slider(KXBundleViewController& editor, const QString& title)
    {
        for (QWidget* view : editor.view()->findChildren<QWidget*>("sliderView"))
            if (auto* slider = dynamic_cast<KXSSliderView*>(view); slider->titleString() == title)
                return *slider;
        throw std::runtime_error("no slider " + title.toStdString());
    }

    std::shared_ptr<KXDocument> document = std::make_shared<KXDocument>();
    std::shared_ptr<KXImageProcessor> processor = loadedPicture({60, 40});
    std::shared_ptr<KXLayer> filter;
};
