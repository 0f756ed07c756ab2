#pragma once

#include <functional>
#include <memory>

class KXDocument;

// Keep a document as a file. They ask what they need to know, and answer when the file holds all
// changes or will not.
using Saved = std::function<void(bool isSaved)>;
void saveDocument(
    const std::shared_ptr<KXDocument>& document, Saved answer = [](bool) {});
void saveDocumentAs(
    const std::shared_ptr<KXDocument>& document, Saved answer = [](bool) {});
