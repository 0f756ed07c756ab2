#pragma once

#include <QUrl>

class KXDocument;

// Where to ask for a new file, document or picture: in the folder that was chosen last, else beside
// the photograph if it is the user's own. Empty: the folder for pictures.
QUrl folderForNewFiles(const KXDocument& document);
void rememberFolderOfNewFile(const QUrl& file);
