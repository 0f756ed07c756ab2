#pragma once

#include <memory>

class KXDocument;

// Ask where and how, and bring the finished picture there. Each tells when it is done.
void exportToImage(const std::shared_ptr<KXDocument>& document);
void printDocument(const std::shared_ptr<KXDocument>& document);
