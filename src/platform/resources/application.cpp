#include "resources/application.h"

#include "resources/KXBundle.h"

QString applicationName() { return appBundle().infoDictionary()["CFBundleName"].toString(); }

QString nameString() { return applicationName(); }

QString shortVersionString()
{
    return appBundle().infoDictionary()["CFBundleShortVersionString"].toString();
}

QString longVersionString() { return appBundle().infoDictionary()["CFBundleVersion"].toString(); }
