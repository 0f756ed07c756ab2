#include "theme/uiProperties.h"

#include "resources/KXBundle.h"
#include "resources/colors.h"

QVariant uiPropertiesObjectForKey(const QString& key)
{
    static const QVariantMap properties = appBundle().dictionaryFromPlistNamed("UIProperties");
    return properties[key];
}

static bool isText(const QVariant& value) { return value.typeId() == QMetaType::QString; }

static bool isNumber(const QVariant& value) { return !isText(value) && value.canConvert<double>(); }

QColor uiPropertiesColorForKey(const QString& key)
{
    const QVariant value = uiPropertiesObjectForKey(key);
    if (isText(value))
        return kxColorWithHEXString(value.toString());

    const QVariantMap parts = value.toMap();
    QColor color;
    if (isText(parts["string"]) && isNumber(parts["alpha"]))
        color = kxColorWithHEXString(parts["string"].toString());
    if (color.isValid())
        color.setAlphaF(std::clamp(parts["alpha"].toFloat(), 0.0f, 1.0f));
    return color;
}

double uiPropertiesFloatForKey(const QString& key)
{
    const QVariant value = uiPropertiesObjectForKey(key);
    return isNumber(value) ? value.toDouble() : 0;
}

bool uiPropertiesBoolForKey(const QString& key) { return uiPropertiesFloatForKey(key) != 0; }
