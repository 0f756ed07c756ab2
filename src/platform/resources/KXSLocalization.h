#pragma once

#include <QString>

// The text in the user's language; an unknown key answers itself. (any thread)
class KXSLocalization {
public:
    static QString localizedStringForKey(const QString& key, const QString& comment = {});
};
QString localized(const QString& key, const QString& comment = {});
