#pragma once

#include "operations/KXCancelable.h"

#include <QStringList>

#include <functional>
#include <memory>

// Runs a program without a shell. The completion comes once, on the main thread after this call;
// its status is -1 when the program could not start, crashed or was cancelled. Lines of standard
// output come as they are written, of very long ones the beginning. What is returned serves only to
// cancel, which also ends what that program has started.
std::shared_ptr<KXCancelable> runProcess(const QString& program, const QStringList& arguments,
    std::function<void(int exitStatus)> completion,
    std::function<void(const QString& line)> outputLine = {});
