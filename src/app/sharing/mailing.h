#pragma once

#include <QString>

// Begins an e-mail with this file in the user's mail program. False when that is impossible.
bool beginMailWithFile(const QString& path);
