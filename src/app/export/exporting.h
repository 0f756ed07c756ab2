#pragma once

#include "export/KXExportSheetInfo.h"

#include <functional>
#include <memory>

class KXDocument;

// Ask where and how, and bring the finished picture there. Each tells when it is done.
void exportToImage(const std::shared_ptr<KXDocument>& document);
void printDocument(const std::shared_ptr<KXDocument>& document);

// The same without a question. It calls when the file is there, and not when the user has cancelled
// or learned of a failure.
void exportToFile(const std::shared_ptr<KXDocument>& document, const QString& path,
    const KXExportSheetInfo& file, std::function<void()> done);
