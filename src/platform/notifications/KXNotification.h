#pragma once

#include "notifications/KXSender.h"

#include <QString>
#include <QVariantMap>

struct KXNotification {
    QString name;
    KXSender object;
    QVariantMap userInfo;
};

// Tells every observer before it returns, in the order in which they registered. From a worker the
// post is handed to the main thread.
void postNotificationName(
    const QString& name, KXSender object = {}, const QVariantMap& userInfo = {});
