#pragma once

#include "controllers/KXBundleViewController.h"
#include "editors/KXReusableFiltersVCRepository.h"
#include "filters/KXFilterModel.h"
#include "views/KXTrackingView.h"

// Below the head of a filter: the editors of all its effects. While the filter is off they are
// dimmed, and a click on them switches it on.
class KXAdjustViewController : public KXBundleViewController {
public:
    explicit KXAdjustViewController(std::shared_ptr<KXFilterModel> model);
    ~KXAdjustViewController() override;

    void reload(); // shows what the filter is now
    void releaseEditors(); // for other rows, before this one shows another filter
    void leaveFilter(); // the editors wait here for the next filter of their kind
    QString kindOfEditors() const { return m_kind; } // the identifier of their filters, or empty

    QWidget* outlineView = nullptr; // the editors
    KXTrackingView* disabledView = nullptr; // over them

protected:
    QWidget* makeView() override;

private:
    using Effects = std::vector<std::shared_ptr<KXImageEffect>>;
    struct Editor {
        QString identifier;
        std::shared_ptr<KXEffectViewController> controller;
    };
    void showEffects(const Effects& effects);
    QString identifierFor(const KXImageEffect& effect) const;

    const std::shared_ptr<KXFilterModel> m_model;
    const std::shared_ptr<KXReusableFiltersVCRepository> m_repository
        = KXReusableFiltersVCRepository::shared();
    std::vector<Editor> m_editors;
    QString m_kind;
};
