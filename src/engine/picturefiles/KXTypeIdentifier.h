#pragma once

#include <QString>

// Kinds of files: "public.jpeg" is "jpg" is "JPEG". Letter case never matters. (any thread)
class KXTypeIdentifier {
public:
    static QString forExtension(const QString& extension); // "public.data" for an unknown one
    static QString preferredExtension(const QString& identifier); // empty for an unknown one
    static QString readableName(const QString& identifier); // empty for an unknown one
    static bool isEqual(const QString& identifier, const QString& other);
    static bool isRaw(const QString& identifier); // a camera file
};
