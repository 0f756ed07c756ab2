#include "presets/KXPresetCellController.h"

#include "lists/ListContent.h"
#include "reporting/KXStatistics.h"
#include "resources/KXSLocalization.h"
#include "theme/painting.h"
#include "theme/theme.h"

#include <QPainter>

static constexpr int buttonSide = 24;

KXPresetCellController::KXPresetCellController()
{
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins(7, 4, 7, 3);
    auto* buttons = new QHBoxLayout;
    rows->addLayout(buttons);
    buttons->addWidget(
        favoriteButton = addButton("favoriteButton", "favorite_preset", localized("Favorite")));
    buttons->addStretch();
    buttons->addWidget(moreButton = addButton("moreButton", "arrow_down", localized("More")));
    rows->addStretch();

    favoriteButton->setCheckable(true);
    favoriteButton->setPushedFontColor(theme().accent);
    connect(favoriteButton, &QAbstractButton::clicked, this, [this](bool isFavorite) {
        showName();
        if (const auto report = favoriteDidClick) // a copy: the cell may show another look then
            report(isFavorite);
    });
    connect(moreButton, &QAbstractButton::clicked, this, [this] { showMenu(); });
    updateCallback = [this](bool) { showButtons(); };
}

KXButton* KXPresetCellController::addButton(
    const char* name, const char* pictogram, const QString& toolTip)
{
    auto* button = new KXButton;
    button->setObjectName(name);
    button->setFlat(true);
    button->setPictogram(pictogram);
    button->setFixedSize(buttonSide, buttonSide);
    button->setToolTip(toolTip);
    button->hide();
    return button;
}

void KXPresetCellController::setPreset(const std::shared_ptr<KXPreset>& preset)
{
    m_preset = preset;
    favoriteButton->setChecked(preset->isFavorite());
    menuCallback = nullptr;
    if (preset->isInContainersGroup())
        menuCallback = [this](const QMouseEvent* press) { showMenu(press); };
    showName();
    showButtons();
}

void KXPresetCellController::showName()
{
    setName(m_preset->name(), favoriteButton->isChecked() ? theme().accent : theme().text);
    const QString cutName = toolTip().isEmpty() ? QString() : toolTip() + '\n';
    setToolTip(cutName + localized("Replaces all filters of the layer. A new layer keeps both."));
}

void KXPresetCellController::setPushed(const std::shared_ptr<KXLayer>& layer)
{
    setSelected(layer != nullptr);
    m_amount = layer ? std::make_unique<KXLayerEffectsAmountViewController>(layer) : nullptr;
    if (m_amount) {
        layout()->addWidget(m_amount->view());
        placeInTabOrder(moreButton, m_amount->view());
        KXVeltrixSliderView* slider = m_amount->sliderView;
        slider->setTitleString({});
        slider->setAccessibleName(localized("Amount"));
        slider->sliderDidEndChangingValueBlock
            = [this, slider, end = slider->sliderDidEndChangingValueBlock] {
                  end();
                  KXStatistics::presetAmoundChanged(
                      slider->value() / 100, m_preset->name(), m_preset->groupIdentifier());
              };
        slider->show();
    }
    showButtons();
}

int KXPresetCellController::heightBelowName() const
{
    return m_amount ? m_amount->sliderView->sizeHint().height() : 0;
}

// The buttons can be seen on every picture, and hide no more of it than they need.
void KXPresetCellController::paintEvent(QPaintEvent* event)
{
    PictureTile::paintEvent(event);
    QPainter painter(this);
    for (const KXButton* button : {favoriteButton, moreButton})
        if (button->isVisible())
            paintShape(painter, button->geometry(), theme().cornerRadius, QColor(0, 0, 0, 120));
}

void KXPresetCellController::showButtons()
{
    const bool isNoticed = underMouse() || isSelected();
    favoriteButton->setVisible(isNoticed || favoriteButton->isChecked());
    moreButton->setVisible(isNoticed && m_preset->isInContainersGroup());
    update(); // their ground comes and goes with them, also when a menu takes the pointer away
}

void KXPresetCellController::showMenu(const QMouseEvent* event)
{
    m_contextMenu = makeContextMenu();
    m_contextMenu->show(moreButton, event);
}
