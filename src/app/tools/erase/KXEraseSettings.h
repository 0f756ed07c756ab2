#pragma once

#include "tools/KXBaseSettings.h"

inline constexpr char kKXEraseSettingsModeDidChangeNotification[]
    = "kKXEraseSettingsModeDidChangeNotification";
inline constexpr char kKXEraseSettingsHandModeDidChangeNotification[]
    = "kKXEraseSettingsHandModeDidChangeNotification";
// The tool is asked to remove what is marked, or to take the marks away.
inline constexpr char KXEraseSettingsWantErasing[] = "KXEraseSettingsWantErasing";
inline constexpr char KXEraseSettingsWantNoMarks[] = "KXEraseSettingsWantNoMarks";

inline constexpr SliderValues kKXEraseBrushSizeValues{20, 200, 20}; // of the diameter

// How the photographer marks what the erase tool shall remove from the picture.
class KXEraseSettings : public KXBaseSettings {
public:
    enum DrawMode {
        Idle, // the tool is not in use
        Brush,
        EraseBrush, // takes marks away
        Polygon,
    };

    KXEraseSettings();

    DrawMode drawMode() const; // Alt swaps the two brushes while it is held
    void setDrawMode(DrawMode drawMode);
    bool isEraseBrush() const override { return (drawMode() == EraseBrush) != isEraserUsed(); }
    void setHandMode(bool handMode); // while the space bar moves the picture
    DrawMode shownMode() const { return m_handMode ? Idle : drawMode(); } // by the buttons

    // Marks have a hard edge.
    void changeSoftnessWithStep(double) override { }
    bool isSoftnessMin() const override { return true; }
    bool isSoftnessMax() const override { return true; }
    void resetSettings() override { setBrushRadius(kKXEraseBrushSizeValues.def / 2.); }

    void erase();
    void clear();

private:
    void altDidChange() override;
    void brushRadiusDidChange() override;
    void softnessDidChange() override { }
    void opacityDidChange() override { }

    DrawMode m_drawMode = Idle; // without the key
    bool m_handMode = false;
};
