#pragma once

#include "animation/KXAnimation.h"

#include <QAbstractButton>

// A button with text, a picture or both. Text stands on a raised ground; a picture alone, or all in
// a flat button, gets a ground only under the mouse and while the button is pressed or pushed.
// A toggle is checkable, has its new state before `clicked` comes, and is pushed while checked.
class KXAbstractButton : public QAbstractButton {
public:
    explicit KXAbstractButton(QWidget* parent = nullptr);

    void setText(const QString& text); // as it is: "&" is no shortcut
    void setFlat(bool isFlat); // for tool bars and headers
    void setDefault(bool isDefault); // looks like what one wants in the end; not for a toggle

    // The ground. A missing state shows the normal one.
    void setNormalStateImage(const QIcon& image);
    void setPushedStateImage(const QIcon& image);

    // The small picture, as large as `iconSize`. Signs of the icon theme take the color of the
    // text.
    void setPictogram(const QString& name);
    void setPictogram(const QIcon& picture);
    void setPushedPictogram(const QString& name);
    void setPushedPictogram(const QIcon& picture);
    enum PictogramPosition { Left = 0, Right = 1, Alone = 4 };
    void setPictogramPosition(int position); // right of it, the text keeps to the left edge

    // An invalid color is inherited: from the font color, else from the program's look.
    void setFontColor(const QColor& color);
    void setPushedFontColor(const QColor& color);
    void setMouseOverFontColor(const QColor& color);

    QPoint textOffset() const { return m_textOffset; }
    void setTextOffset(QPoint offset); // y down
    void setAdditionalSpace(int width); // on top of the natural width

    bool isTextCut() const; // there is room for its beginning only

    void setHyperlink(const QString& link); // a click opens it

    QString identifier; // of a command
    int tag = 0;

    std::function<void()> mouseEnteredBlock, mouseExitedBlock;

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override; // enough for the beginning of the text

protected:
    bool event(QEvent* event) override;
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    int widthOf(const QString& text) const;

private:
    void changeShape();
    void showMouseOver(bool isOver);

    bool showsText() const;
    bool hasPictogram() const;
    bool hasGround() const; // also at rest
    QIcon stateImage() const;
    QIcon pictogram() const;
    QColor contentColor() const;

    int margin() const;
    QSize pictogramSize() const;
    int widthBesideText() const;
    int roomForText() const;
    int widthWithText(int textWidth) const;
    QRect pictogramPlace(int textWidth) const;

    void paintGround(QPainter& painter) const;
    void paintPicture(QPainter& painter, const QIcon& picture, const QRect& place) const;
    void paintText(QPainter& painter, const QString& shown, int textWidth) const;

    bool m_isFlat = false, m_isDefault = false;
    QIcon m_normalStateImage, m_pushedStateImage;
    QIcon m_pushedPictogram;
    int m_pictogramPosition = Left;
    QColor m_fontColor, m_pushedFontColor, m_mouseOverFontColor;
    QPoint m_textOffset;
    int m_additionalSpace = 0;
    QString m_hyperlink;
    double m_highlight = 0; // 1 under the mouse
    KXAnimation m_highlighting;
};
