#pragma once

#include <QString>
#include <QVariantMap>

#include <functional>

// The program and the maker's services. There is a newsletter only where "KXEmailCollectorLink"
// has a link; without one nothing is asked or sent.
class KXServiceUtils {
public:
    static QString applicationName();
    // How the identifier of the folder begins that the editor and its companions share.
    static QString containerIdentifier();
    static QVariantMap externalProperties(); // links by key

    static bool validateEmail(const QString& email);
    static bool syncCanShowEmailCollector();

    // Posts name and e-mail address to an HTTPS link. Codes: 0 done, 3 refused, 4 not reached.
    using Answer = std::function<void(bool ok, int code)>;
    static void subscribeUserWithName(
        const QString& name, const QString& email, const QUrl& url, Answer answer);
};
