#pragma once

#include <QWidget>

#include <functional>

class KXLineProgressView;
class QGridLayout;
class QLabel;

// What a progress sheet shows: the title of the work. Titles are keys of localized texts; without
// one it is "Loading...".
class KXProgressWindow : public QWidget {
public:
    explicit KXProgressWindow(const QString& title = {});

    QString progressTitle() const { return m_progressTitle; }
    void setProgressTitle(const QString& title);

protected:
    QGridLayout* m_rows; // the title stands in its first cell
    QLabel* m_titleTextField;

private:
    QString m_progressTitle; // localized
};

// With a line below the title and a text at its right that both tell how far the work is.
class ProgressLineWindow : public KXProgressWindow {
public:
    explicit ProgressLineWindow(const QString& title);
    void forceHangAnimation(); // a light on the line, at once

    // A button, and Escape, that call this. The sheet stays until its owner ends it.
    void setCancelBlock(std::function<void()> block);

protected:
    void showState(const QString& text, double progress);
    void keyPressEvent(QKeyEvent* event) override;
    QLabel* m_percentTextField;

private:
    void cancel();

    std::function<void()> m_cancelBlock;
    KXLineProgressView* m_lineProgressView;
};

class KXProgressWithPercentsWindow : public ProgressLineWindow {
public:
    explicit KXProgressWithPercentsWindow(const QString& title = {});

    double progress() const { return m_progress; }
    void setProgress(double progress); // from 0 to 1
    void setShowPercents(bool isShown);

private:
    double m_progress = 0;
};

// Counts finished items.
class KXProgressWithCounterWindow : public ProgressLineWindow {
public:
    explicit KXProgressWithCounterWindow(const QString& title = {});

    qint64 counter() const { return m_counter; }
    void setCounterMaxValue(qint64 value);
    void incrementCounter();
    bool didReachCountMaxValue() const { return m_counter >= m_counterMaxValue; }

private:
    void showCounter();

    qint64 m_counter = 0, m_counterMaxValue = 0;
};
