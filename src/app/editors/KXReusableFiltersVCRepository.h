#pragma once

#include <QHash>
#include <QString>

#include <memory>
#include <vector>

class KXEffectViewController;

// The editors that nobody shows at the moment, so that a changed list of filters needn't make all
// of them again. Who holds it shares them with the others; with the last one they end.
class KXReusableFiltersVCRepository {
public:
    using Editor = std::shared_ptr<KXEffectViewController>;

    static std::shared_ptr<KXReusableFiltersVCRepository> shared();

    Editor filterVCForIdentifier(
        const QString& identifier); // the one given back last, or a new one
    void deactivateFilterVC(Editor editor, const QString& identifier); // takes it off its effect

private:
    QHash<QString, std::vector<Editor>> m_editors;
};
