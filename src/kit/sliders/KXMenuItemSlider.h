#pragma once

#include "menus/KXAppStyleMenuItem.h"
#include "sliders/KXNumberFormatter.h"

class KXSSliderView;

// A slider in a menu, under the item's text as its title. The menu stays open while it is dragged.
class KXMenuItemSlider : public KXAppStyleMenuItem {
public:
    explicit KXMenuItemSlider(const QString& title = {});

    struct Param {
        double min = 0, max = 100, def = 0;
    };
    Param sliderParam;
    double sliderValue = 0;
    KXNumberFormatter numberFormatter;
    std::function<void()> updateValueBlock; // at each showing, to set sliderValue
    // By the user. A cursor is shown while the slider is dragged.
    std::function<std::optional<QCursor>(double value)> didChangeBlock;
    std::function<void()> didEndChangingBlock; // after a drag, or a key

protected:
    bool eventFilter(QObject* menu, QEvent* event) override;

private:
    QWidget* makeRow();
    bool takesKey(QKeyEvent* event);
    void refresh();
    void sliderDidChange(double value);

    QPointer<KXSSliderView> m_slider;
};
