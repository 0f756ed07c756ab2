#pragma once

#include "controls/MenuButton.h"
#include "editors/HistoryGesture.h"
#include "editors/KXSegmentModeEffectViewController.h"

struct BiColorPair;
class QCheckBox;

// The editor of the toning in two colors, which meet along a band: pairs that go well together, or
// each color by itself.
class KXBiColorToningViewController : public KXSegmentModeEffectViewController {
public:
    KXAbstractBackgroundView* presetView = nullptr; // both colors together
    MenuButton* presetButton = nullptr;
    QCheckBox *topColorCheckbox = nullptr, *bottomColorCheckbox = nullptr;
    KXButton *topColorButton = nullptr, *bottomColorButton = nullptr;

    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

protected:
    QWidget* makeView() override;
    void updateUI() override;
    quint64 modeForEffect() const override;

private:
    void addHalf(QBoxLayout* row, const QString& half, QCheckBox*& checkBox, KXButton*& button);
    std::shared_ptr<KXSuperMenu> makePresetsMenu();
    void presetChoosen(const BiColorPair* pair); // null: the user's own colors
    void chooseColor(const QString& half);
    void setHalfEnabled(const QString& half, bool isEnabled);
    void change(const QMap<QString, double>& values, const QString& stepName, bool isChoice);

    double value(const QString& identifier) const;
    QColor colorOf(const QString& half) const;
    void addColor(QMap<QString, double>& values, const QString& half, const QColor& color) const;

    std::shared_ptr<void> m_colorPanel; // while it is open for this editor
    HistoryGesture m_gesture;
};
