#pragma once

#include "notifications/KXObservers.h"
#include "pictures/KXImage.h"
#include "views/KXSSpinner.h"

#include <QLabel>
#include <QUrl>

#include <functional>

class KXThumbBatchPreview;
class RemoveButton;

// Posted by a cell after a click.
struct BatchCellClick {
    QUrl url; // of its picture
    bool isSelected = false; // now
};
inline constexpr Notice<BatchCellClick> KXBatchCellSelected{"KXBatchCellSelected"};

// What carries a picture of a batch to another place of its list: its URL.
inline constexpr char batchBracketCellType[] = "com.tarvell.lyrafen.batchBracketCell";

// One picture of a batch.
class KXBatchPreviewCell : public QWidget {
public:
    explicit KXBatchPreviewCell(QWidget* parent = nullptr);

    static constexpr QSize usualSize{134, 90};

    // Shows its small picture as soon as that is there.
    void showPicture(const QUrl& url, KXThumbBatchPreview& from);

    QUrl imageURL() const { return m_imageURL; }
    void setImageURL(const QUrl& url);
    bool selected() const { return m_isSelected; }
    void setSelected(bool isSelected); // posts nothing

    QLabel* imagePreview; // its picture fills the cell
    QLabel* previewNotAvailableView; // in its place where the file has none
    KXSSpinner* spinner;
    void hideSpinner();

    std::function<void(const QUrl& url)> deleteCallback; // without one nothing can be deleted
    bool draggable = false; // into another set
    QPixmap imageRepresentation(); // for a drag
    virtual void prepareForReuse(); // forgets the picture
    void click(); // toggles and posts, also for the keyboard of a grid

    QSize sizeHint() const override { return usualSize; }

protected:
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void setImage(const KXImage::Ref& image); // null: there is none
    void drag();

    QUrl m_imageURL;
    bool m_isSelected = false, m_isPressed = false;
    QPoint m_pressPosition;
    RemoveButton* m_deleteButton;
    KXObservers m_thumbs; // while it waits for its picture
};
