#pragma once

#include <QWidget>

#include <functional>

// Titles side by side, one of them selected. Without lines they lie in a common well, with lines
// they are tabs.
class KXSSegmentedControl : public QWidget {
public:
    explicit KXSSegmentedControl(QWidget* parent = nullptr);

    void setTitles(const QStringList& titles);
    int selectedSegment() const { return m_selectedSegment; } // the first one at first
    void setSelectedSegment(int index);
    std::function<void()> action; // after the user has selected another segment

    void setTextColor(const QColor& color);
    void setSelectedTextColor(const QColor& color);
    void setTitleFont(const QFont& font);
    void setCornerRadius(double radius);
    void setBorderColor(const QColor& color); // of lines, or around the well
    void setButtonColor(const QColor& color); // behind the titles that are not selected

    // Sides with a line, added: 1 top, 2 left, 4 right, 8 bottom.
    void setSegmentBorderStyle(int lines);
    void setSelectedSegmentBorderStyle(int lines);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    class Segment;
    struct Style {
        QColor text, selectedText, border, button;
        QFont font, selectedFont;
        double cornerRadius = 0;
        int lines = 0, selectedLines = 0;
        bool isTabs() const { return lines || selectedLines; }
    };
    template <class T> void change(T Style::*part, const T& value);
    void addSegment();
    void select(int index);

    Style m_style;
    QList<Segment*> m_segments;
    int m_selectedSegment = 0;
};
