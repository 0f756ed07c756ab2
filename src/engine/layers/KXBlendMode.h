#pragma once

#include <QMetaType>
#include <QString>

#include <memory>
#include <optional>
#include <vector>

class KXImage;

// How a layer mixes with what lies below it.
class KXBlendMode {
public:
    KXBlendMode() = default; // normal
    static KXBlendMode blendModeWithIdentifier(const QString& identifier); // unknown: normal
    static std::vector<std::optional<KXBlendMode>> blendModeInstances(); // none: a separator

    QString identifier() const { return m_identifier; }
    QString name() const; // shown
    bool operator==(const KXBlendMode&) const = default;

    // For previews outside renders: both of one size, display-encoded. Null otherwise.
    std::shared_ptr<KXImage> blend(const std::shared_ptr<KXImage>& below,
        const std::shared_ptr<KXImage>& above, double amount) const;

private:
    QString m_identifier = "Normal";
};
Q_DECLARE_METATYPE(KXBlendMode)
