#include "tools/masks/BrushControls.h"

#include "commands/KXUIReaction.h"
#include "menus/styles.h"
#include "popovers/KXSuperPopoverController.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "tools/masks/KXBrushControlController.h"
#include "views/KXAutohideView.h"

BrushControls::BrushControls(const std::shared_ptr<KXDocument>& document, KXBaseSettings& brush)
    : m_document(document)
    , m_brush(brush)
{
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(theme().spacing);

    auto* looks = new QHBoxLayout;
    looks->setSpacing(2);
    row->addLayout(looks);
    const auto add = [&](const char* name, const char* toolTip, auto open) {
        auto* button = new KXButton;
        button->setObjectName(name);
        button->setFlat(true);
        button->setCheckable(true); // pushed while what it opens is there
        button->setToolTip(localized(toolTip));
        looks->addWidget(button);
        connect(button, &QAbstractButton::clicked, this, open);
        return button;
    };
    m_brushButton = add("brushButton", "Brush", [this] {
        KXUIReaction(*m_document)
            .reactionMark(KXUIIdBrushSubbarMenu, QVariant::fromValue<QWidget*>(m_brushButton));
    });
    m_brushButton->setIconSize({22, 22});
    m_brushButton->setFixedSize(28, theme().controlHeight);
    m_presetsButton = add("presetsButton", "Brush Presets", [this] { openPresets(); });
    m_presetsButton->setPictogram("arrow_down");
    m_presetsButton->setIconSize({10, 10});

    QHBoxLayout* values = row; // which the presets show, too
    for (const BrushValue* value : {&brushSize, &brushSoftness, &brushOpacity}) {
        values = addAutohideGroup(values);
        values->addWidget(m_values.emplace_back(new BrushValueView(*value, brush)));
    }
    showBrush();
}

BrushControls::~BrushControls() = default;

void BrushControls::openPresets()
{
    constexpr int below = 8;
    const auto content = std::make_shared<KXBrushControlController>();
    content->setMainModel(m_document.lock());
    m_presets = std::make_unique<KXSuperPopoverController>(content, window());
    m_presets->settings = popoverWithApplicationStyleSettings();
    m_presets->closeCallback = m_guard([this] { m_presetsButton->setChecked(false); });
    m_presets->presentPopoverFromRect(m_presetsButton->rect(), m_presetsButton, below);
}

void BrushControls::showBrush()
{
    m_brushButton->setPictogram(m_brush.brushImagePushed(false));
    m_brushButton->setPushedPictogram(m_brush.brushImagePushed(true));
    for (BrushValueView* value : m_values)
        value->showValue();
}
