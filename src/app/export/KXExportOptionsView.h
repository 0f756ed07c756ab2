#pragma once

#include "export/ExportForm.h"
#include "export/KXExportSheetInfo.h"

#include <memory>

struct KXFilePanel;
struct WrittenFormat;

// What is chosen for an exported file, below the file browser. Every choice is remembered for the
// next time.
class KXExportOptionsView : public ExportForm {
public:
    // Of the photograph: its properties, from which comes the resolution; without a type that of
    // the time before; its depth, and its size as it is seen.
    KXExportOptionsView(
        const QVariantMap& metadata, const QString& saveType, int depth, QSize imageSize);

    void addViewToSavePanel(const std::shared_ptr<KXFilePanel>& panel);
    void saveButtonPushed(); // keeps the sizes that were typed

    QString type() const; // its identifier
    int depth() const;
    int colorSpaceIndex() const;
    int sharpenLevel() const;
    int resizeType() const;
    QSizeF constrainingSize() const;
    QSize newSize() const;
    QVariantMap imageProperties() const; // with the depth
    KXExportSheetInfo sheetInfo() const; // all of them

private:
    void restoreChoices(const QString& saveType, int depth);
    void restoreResolution(const QVariantMap& tiff);
    void connectControls();

    void typeDidChange();
    void resizeDidChange();
    void layOutSizeFields();
    void showSize(int width, int height);
    void validateSizes();
    void resolutionDidChange();

    const QSize m_imageSize;
    QVariantMap m_properties;
    const WrittenFormat* m_format = nullptr;
    int m_previousResizeType = 0; // whose sizes the fields hold
    int m_imageResolution = 0; // dots for each inch, of files that aren't TIFF
    std::weak_ptr<KXFilePanel> m_panel;
};
