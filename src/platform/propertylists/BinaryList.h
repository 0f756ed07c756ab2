#pragma once

#include <QByteArray>

// The XML form of a binary property list; empty when damaged.
QByteArray xmlFromBinaryList(const QByteArray& data);
