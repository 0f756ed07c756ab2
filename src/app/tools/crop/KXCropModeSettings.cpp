#include "tools/crop/KXCropModeSettings.h"

#include "notifications/KXNotification.h"

void KXCropModeSettings::begin(const CropFrame& frame)
{
    m_frame = frame;
    m_initialCropDescription = frame.crop();
    if (m_guidesType)
        m_frame->setGuidesType(*m_guidesType);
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
