#include "editors/KXReusableFiltersVCRepository.h"

#include "editors/KXEffectViewController.h"
#include "editors/KXFiltersVCFactory.h"

std::shared_ptr<KXReusableFiltersVCRepository> KXReusableFiltersVCRepository::shared()
{
    static std::weak_ptr<KXReusableFiltersVCRepository> instance;
    auto repository = instance.lock();
    if (!repository)
        instance = repository = std::make_shared<KXReusableFiltersVCRepository>();
    return repository;
}

KXReusableFiltersVCRepository::Editor KXReusableFiltersVCRepository::filterVCForIdentifier(
    const QString& identifier)
{
    std::vector<Editor>& editors = m_editors[identifier];
    if (editors.empty())
        return KXFiltersVCFactory::filterVCForIdentifier(identifier);
    Editor editor = std::move(editors.back());
    editors.pop_back();
    return editor;
}

void KXReusableFiltersVCRepository::deactivateFilterVC(Editor editor, const QString& identifier)
{
    editor->setViewModel(nullptr);
    editor->view()->setParent(nullptr);
    m_editors[identifier].push_back(std::move(editor));
}
