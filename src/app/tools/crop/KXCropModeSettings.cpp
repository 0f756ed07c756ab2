#include "tools/crop/KXCropModeSettings.h"

#include "notifications/KXNotification.h"

void KXCropModeSettings::begin(const CropFrame& frame)
{
    m_initialCropDescription = frame.crop();
    CropFrame first = frame;
    if (m_guidesType)
        first.setGuidesType(*m_guidesType);
    setFrame(first); // the strip may be there before the tool
}

void KXCropModeSettings::end()
{
    m_guidesType = m_frame->crop().guidesType();
    m_frame.reset();
}

void KXCropModeSettings::setFrame(const CropFrame& frame)
{
    m_frame = frame;
    postNotificationName(KXCropDescParamDidChangeNotification, this);
}

bool KXCropModeSettings::cropDescriptionHasChanges() const
{
    const HWNCropDescription& now = m_frame->crop();
    return now.cropRect() != m_initialCropDescription.cropRect()
        || now.rotation() != m_initialCropDescription.rotation();
}
