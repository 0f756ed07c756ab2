#pragma once

#include "commands/commandItems.h"

class KXSuperMenu;
struct KXSharingObject;

// Hands the finished picture to the mail program or to another one. Each gets a file of its own,
// which never changes again.
class KXVelShareModel {
public:
    explicit KXVelShareModel(MenuDocument document);

    void addMenuItems(KXSuperMenu& fileMenu) const; // "Open In" and "Share"
    std::shared_ptr<KXSuperMenu> shareController() const; // the pop-up menu of the top bar

private:
    const MenuDocument m_document;
};

// Makes the file under a sheet and hands it over.
void shareWith(const std::shared_ptr<KXDocument>& document, const KXSharingObject& receiver);
