#pragma once

#include <QVariant>

// Deeper lists are refused, because lists are read and used by recursion.
inline constexpr int deepestList = 500;

// XML has no room for the other control characters.
constexpr bool isXmlSign(char16_t sign)
{
    return (sign >= u' ' && sign < 0xFFFE) || sign == u'\t' || sign == u'\n' || sign == u'\r';
}

QVariant listFromXml(const QByteArray& xml); // null when damaged
QByteArray xmlFromList(const QVariant& list); // empty when it holds what no property list can
