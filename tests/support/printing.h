#pragma once

#include <QString>

#include <ostream>

// GoogleTest finds it by its name: failures show a text as people read it, not as a list of bytes.
inline void PrintTo(const QString& text, std::ostream* out)
{
    *out << '"' << text.toStdString() << '"';
}
