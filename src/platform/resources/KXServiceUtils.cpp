#include "resources/KXServiceUtils.h"

#include "resources/KXBundle.h"
#include "resources/application.h"
#include "time/KXDelayedCall.h"

#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QRegularExpression>

QString KXServiceUtils::applicationName() { return ::applicationName(); }

QString KXServiceUtils::containerIdentifier() { return "group"; }

QVariantMap KXServiceUtils::externalProperties()
{
    static const QVariantMap links = appBundle().dictionaryFromPlistNamed("Links");
    return links;
}

bool KXServiceUtils::validateEmail(const QString& email)
{
    static const QRegularExpression form(R"(^[^@\s]+@[^@\s.]+(\.[^@\s.]+)+\z)");
    return form.match(email).hasMatch();
}

bool KXServiceUtils::syncCanShowEmailCollector()
{
    return !externalProperties()["KXEmailCollectorLink"].toString().isEmpty();
}

static int codeOfReply(const QNetworkReply& reply)
{
    if (reply.error() == QNetworkReply::NoError)
        return 0;
    const bool isReached = reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).isValid();
    return isReached ? 3 : 4;
}

void KXServiceUtils::subscribeUserWithName(
    const QString& name, const QString& email, const QUrl& url, Answer answer)
{
    if (url.scheme() != "https") {
        callLater(0, [answer] { answer(false, 3); });
        return;
    }
    QNetworkRequest request(url);
    request.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
    const QByteArray form
        = "name=" + QUrl::toPercentEncoding(name) + "&email=" + QUrl::toPercentEncoding(email);

    auto* network = new QNetworkAccessManager(QCoreApplication::instance());
    QNetworkReply* reply = network->post(request, form);
    const auto timeout = std::make_shared<KXDelayedCall>();
    timeout->start(30, [reply] { reply->abort(); });
    QObject::connect(reply, &QNetworkReply::readyRead, network,
        [reply] { reply->readAll(); }); // nobody needs it, and it may be long
    const auto didFinish = [=] {
        timeout->cancel();
        network->deleteLater();
        const int code = codeOfReply(*reply);
        answer(code == 0, code);
    };
    // Once: a request that is aborted before it was sent reports its end twice.
    QObject::connect(reply, &QNetworkReply::finished, network, didFinish, Qt::SingleShotConnection);
}
