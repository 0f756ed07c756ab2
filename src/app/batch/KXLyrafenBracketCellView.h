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
    DropPlace placeAt(QPoint point) const;
    void showDropPlace(std::optional<DropPlace> place); // while a picture is over it

protected:
    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    const QList<QUrl> m_urls;
    QList<QWidget*> m_cells;
    RemoveButton* m_deleteButton;
    std::optional<DropPlace> m_dropPlace;
};
