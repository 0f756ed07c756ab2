#include "tools/bands/KXTopBottomTuningModeViewController.h"

#include "resources/KXSLocalization.h"
#include "tools/ValueView.h"

namespace {

class BandValueView : public ValueView {
public:
    BandValueView(const KXTopBottomViewModel::Value& value, KXTopBottomViewModel& band)
        : ValueView(value.title, value.values, value.suffix, localized(value.title))
        , m_value(value)
        , m_band(band)
    {
        showValue();
    }

private:
    double shownValue() const override { return m_band[m_value.identifier]; }
    void change(double shown) override { m_band.set({{m_value.identifier, shown}}, m_value.title); }
    void drag(double delta) override { change(shownValue() + delta); }
    void endChanging() override { m_band.endChanging(); }

    const KXTopBottomViewModel::Value& m_value;
    KXTopBottomViewModel& m_band;
};

}

void KXTopBottomTuningModeViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    if (model && !m_band)
        m_band = std::make_unique<KXTopBottomViewModel>(model);
    ToolStrip::setMainModel(std::move(model));
}

void KXTopBottomTuningModeViewController::addControls(QHBoxLayout* row)
{
    addTitle(row, titleLabel, "titleLabel", localized(m_band->title()).toUpper());
    for (const auto& value : KXTopBottomViewModel::shownValues) {
        values.push_back(new BandValueView(value, *m_band));
        row = addAutohideGroup(row);
        row->addWidget(values.back());
    }
    m_band->didChange = [this] {
        for (ValueView* value : values)
            value->showValue();
    };
}
