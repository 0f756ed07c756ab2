#pragma once

#include "basics/KXWeak.h"
#include "controllers/KXBundleViewController.h"
#include "editors/EffectFile.h"
#include "menus/KXSuperMenu.h"

// Lets the user choose a file for an effect from a menu. The picture shows each one while the
// pointer rests on its name; only what is chosen stays, as one step of the history.
class FileMenu {
public:
    using Parameter = EffectFile::Parameter;

    // Belongs to an editor. Steps are called by these words and the name of the file.
    FileMenu(KXBundleViewController& editor, const char* step, const char* withoutFile = "None");

    Parameter parameter() const { return m_parameter.lock(); } // that gets the file
    void setParameter(const Parameter& parameter); // null: none for now
    std::function<void(const QString& path)> fileWasUsed; // by a choice

    std::shared_ptr<KXSuperMenu> makeMenu(const KXSuperMenuSettings& settings); // without items
    static void addAction(KXSuperMenu& menu, const char* title, std::function<void()> action);
    // The item stands for this file, or with an empty path for none.
    void addFile(KXSuperMenu& menu, KXSuperMenuItem* item, const QString& path);

    void use(const QString& path); // as if it was chosen
    void endTrial(); // back to the chosen file

private:
    QString stepFor(const QString& path) const;

    KXBundleViewController& m_editor;
    const QString m_step, m_withoutFile;
    KXWeak<KXEffectParameter> m_parameter;
    EffectFile m_trial, m_file;
    KXGuard m_guard;
};
