#pragma once

#include <QVariantMap>

// Which panels were shown, kept for all documents and all copies of the program in "panels.plist".
class KXAppStateHelper {
public:
    KXAppStateHelper();

    // Shown when nothing was kept; the single view is off.
    bool panelStateForKey(const QString& key) const;
    void setPanelState(bool isShown, const QString& forKey); // leaves the other panels as they are

private:
    QVariantMap m_savedPanelsState;
};

inline constexpr char KXPresetVisibilityKey[] = "KXPresetVisibilityKey";
inline constexpr char KXAdjusterVisibilityKey[] = "KXAdjusterVisibilityKey";
inline constexpr char kKXLayersVisibilityKey[] = "kKXLayersVisibilityKey";
inline constexpr char kKXHistogramVisibilityKey[] = "kKXHistogramVisibilityKey";
inline constexpr char KXShowImageInfoKey[] = "KXShowImageInfoKey";
inline constexpr char kKXSingleViewModeKey[] = "kKXSingleViewModeKey";
