#pragma once

#include <QStringList>

// Begins an e-mail with these files in the user's mail program. False when that is impossible.
bool beginMailWithFiles(const QStringList& paths);
