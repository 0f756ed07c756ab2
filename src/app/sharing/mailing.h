#pragma once

#include "basics/Result.h"

#include <QString>

#include <functional>

// Begins an e-mail with this file in the user's mail program. Answers on the main thread when the
// command for it has ended, which may be as late as the end of that program, or could not start.
void beginMailWithFile(const QString& path, std::function<void(const Result<>& begun)> answer);
