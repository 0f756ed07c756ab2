#include "editors/KXEffectParametersPresetsViewController.h"

#include "resources/KXSLocalization.h"
#include "theme/painting.h"
#include "theme/theme.h"

#include <QPainter>

static QColor colorOfCell(size_t index)
{
    static const QColor colors[]{{255, 255, 255}, {200, 123, 122}, {188, 141, 86}, {189, 177, 91},
        {130, 167, 110}, {135, 170, 196}};
    return index < std::size(colors) ? colors[index] : theme().secondaryText;
}

namespace {

class PresetCell : public QAbstractButton {
public:
    explicit PresetCell(const QColor& color)
        : m_color(color)
    {
        setCheckable(true);
        setFocusPolicy(Qt::TabFocus);
        setAttribute(Qt::WA_Hover);
    }
    QSize sizeHint() const override { return {26, 26}; }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        painter.setOpacity(isEnabled() ? 1 : 0.35);
        const QRect swatch = rect().adjusted(4, 4, -4, -4);
        paintShape(painter, swatch, theme().cornerRadius, m_color);
        if (isChecked() || underMouse() || showsFocus(this))
            paintShape(painter, rect().adjusted(1, 1, -1, -1), theme().cornerRadius + 2, {},
                isChecked() ? theme().accent : theme().secondaryText, 1.5);
    }

private:
    const QColor m_color;
};

} // namespace

QWidget* KXEffectParametersPresetsViewController::makeView()
{
    auto* view = new QWidget;
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins(theme().margin - 4, 0, theme().margin - 4, 4);
    columns->setSpacing(2);
    columns->addStretch();
    return view;
}

void KXEffectParametersPresetsViewController::makeCells(const KXEffectPresets& presets)
{
    for (QAbstractButton* cell : std::exchange(cells, {}))
        delete cell;
    for (const auto& preset : presets) {
        const size_t index = cells.size();
        auto* cell = new PresetCell(colorOfCell(index));
        cell->setObjectName("presetCell");
        cell->setToolTip(localized(preset->name));
        cell->setAccessibleName(cell->toolTip());
        QObject::connect(cell, &QAbstractButton::clicked, cell, [this, index] {
            if (const auto effect = viewModel ? viewModel->effect() : nullptr)
                effect->activatePreset(effect->presets()[index]);
            validateCellsSelection(); // a second click would take the mark off
        });
        static_cast<QHBoxLayout*>(view()->layout())->insertWidget(int(index), cell);
        cells.push_back(cell);
    }
}

void KXEffectParametersPresetsViewController::reloadUI()
{
    const auto effect = viewModel->effect();
    if (effect && effect->presets().size() != cells.size())
        makeCells(effect->presets());
    validateCellsSelection();
}

void KXEffectParametersPresetsViewController::validateCellsSelection()
{
    const auto effect = viewModel ? viewModel->effect() : nullptr;
    if (!effect)
        return;
    const auto selected = effect->matchingPreset();
    for (size_t i = 0; i < cells.size(); ++i)
        cells[i]->setChecked(effect->presets()[i] == selected);
}

void KXEffectParametersPresetsViewController::effectViewModelEffectParameterDidChange(
    KXEffectViewModel*, std::shared_ptr<KXEffectParameter>)
{
    validateCellsSelection();
}
