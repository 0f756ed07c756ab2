#pragma once

#include "controls/MenuButton.h"
#include "editors/FileMenu.h"
#include "editors/KXCustomEffectViewController.h"

// The editor of the lookup tables. The picture shows each one while the pointer rests on its name.
class KXLUTMappingEffectViewController : public KXCustomEffectViewController {
public:
    MenuButton* chooseLutButton = nullptr;
    KXButton* removeButton = nullptr;

    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

protected:
    QWidget* makeView() override;
    void updateUI() override;

private:
    std::shared_ptr<KXSuperMenu> chooseLutMenu();
    void addTables(KXSuperMenu& menu, const QStringList& paths, const QString& selected);
    void loadLutFile();

    FileMenu m_tables{*this, "LUT Mapping"};
};
