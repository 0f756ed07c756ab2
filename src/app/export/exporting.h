#pragma once

#include "export/KXExportSheetInfo.h"

#include <functional>
#include <memory>

class KXDocument;

// Ask where and how, and bring the finished picture there. Each tells when it is done.
void exportToImage(const std::shared_ptr<KXDocument>& document);
void printDocument(const std::shared_ptr<KXDocument>& document);

// The same without a question. Answers once; where the file isn't there, the user has cancelled or
// learned of the failure.
void exportToFile(const std::shared_ptr<KXDocument>& document, const QString& path,
    const KXExportSheetInfo& file, std::function<void(bool isThere)> answer);
