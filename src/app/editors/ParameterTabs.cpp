#include "editors/ParameterTabs.h"

#include "theme/uiProperties.h"

static QColor color(const char* key)
{
    return uiPropertiesColorForKey(
        QString("KXEffectParametersTabGroupsViewControllerSegmented%1ColorKey").arg(key));
}

ParameterTabs::ParameterTabs()
{
    setTextColor(color("TextDefault"));
    setSelectedTextColor(color("TextSelected"));
    setBorderColor(color("Border"));
    setButtonColor(color("ButtonDefault"));
    setSegmentBorderStyle(12); // lines between the tabs and below them
    setSelectedSegmentBorderStyle(8);
}
