#pragma once

#include "crop/CropFrame.h"

inline constexpr char KXCropDescParamDidChangeNotification[]
    = "KXCropDescParamDidChangeNotification"; // object: the settings

// The frame that a document's crop tool works on. Tool, strip and commands all change it here.
class KXCropModeSettings {
public:
    void begin(const CropFrame& frame); // the tool is in use from now on
    void end();

    const std::optional<CropFrame>& frame() const { return m_frame; } // while the tool is in use
    void setFrame(const CropFrame& frame);
    template <class Change> void change(Change change)
    {
        if (!m_frame)
            return;
        CropFrame frame = *m_frame;
        change(frame);
        setFrame(frame);
    }

    // Ratio and guides alone make no other picture.
    bool cropDescriptionHasChanges() const;
    HWNCropDescription initialCropDescription() const { return m_initialCropDescription; }

private:
    std::optional<CropFrame> m_frame;
    HWNCropDescription m_initialCropDescription;
    std::optional<quint64> m_guidesType; // chosen last in this document
};
