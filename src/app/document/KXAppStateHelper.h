#pragma once

#include <QVariantMap>

// Remembers the visible panels, in "panels.plist" for all documents and copies of the program.
class KXAppStateHelper {
public:
    KXAppStateHelper();

    // When nothing was kept, the user defaults count, then this. The single view is off at first.
    bool panelStateForKey(const QString& key, bool otherwise = true) const;
    void setPanelState(bool isShown, const QString& forKey); // leaves the other panels as they are

private:
    QVariantMap m_savedPanelsState;
};

inline constexpr char KXPresetVisibilityKey[] = "KXPresetVisibilityKey";
inline constexpr char KXAdjusterVisibilityKey[] = "KXAdjusterVisibilityKey";
inline constexpr char kKXLayersVisibilityKey[] = "kKXLayersVisibilityKey";
inline constexpr char kKXHistogramVisibilityKey[] = "kKXHistogramVisibilityKey";
inline constexpr char KXShowImageInfoKey[] = "KXShowImageInfoKey";
inline constexpr char KXTouchStripVisibilityKey[] = "KXTouchStripVisibilityKey";
inline constexpr char kKXSingleViewModeKey[] = "kKXSingleViewModeKey";
