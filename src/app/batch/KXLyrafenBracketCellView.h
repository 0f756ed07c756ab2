#pragma once

#include <QWidget>

#include <QSet>
#include <QUrl>

class KXThumbBatchPreview;
class RemoveButton;

// One set of a batch: its name and its pictures. A picture of another set may be dropped into it or
// at its edges, where it begins a set of its own.
class KXLyrafenBracketCellView : public QWidget {
public:
    KXLyrafenBracketCellView(
        const QList<QUrl>& urls, const QSet<QUrl>& selectedURLs, KXThumbBatchPreview& thumbs);

    static int leastWidth(); // most sets have three pictures
    static int heightFor(int pictures, int width);

    std::function<void(const QUrl& url)> deletePicture;
    std::function<void(const QList<QUrl>& urls)> deleteBracket;
    enum DropPlace { Into, Before, After };
    std::function<void(const QUrl& url, DropPlace place)> didReceive;

protected:
    void resizeEvent(QResizeEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dragLeaveEvent(QDragLeaveEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    DropPlace placeAt(QPoint point) const;
    void setDropPlace(std::optional<DropPlace> place);

    const QList<QUrl> m_urls;
    QList<QWidget*> m_cells;
    RemoveButton* m_deleteButton;
    std::optional<DropPlace> m_dropPlace; // while a picture is over it
};
