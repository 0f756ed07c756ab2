#pragma once

#include <QByteArray>
#include <QString>

constexpr qint64 largestProfile = 8 << 20; // bytes; screens measured with care have up to half

QByteArray readProfileFile(const QString& path); // empty unless it is a plain file of a likely size
