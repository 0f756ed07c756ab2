#pragma once

#include "document/KXDocument.h"

// As long as it lives, Undo, Redo and History work on the tool's own steps: those of the picture
// that the tool changes.
class ToolHistory {
public:
    ToolHistory(const std::shared_ptr<KXDocument>& document,
        const std::shared_ptr<KXImageProcessor>& picture, const QString& firstStep);
    ~ToolHistory();
    ToolHistory(const ToolHistory&) = delete;
    ToolHistory& operator=(const ToolHistory&) = delete;

private:
    const std::shared_ptr<KXDocument> m_document;
    const std::shared_ptr<KXImageProcessor> m_picture;
    const KXDocument::History m_former; // of the picture
};
