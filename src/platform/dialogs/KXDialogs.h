#pragma once

#include <QColor>
#include <QList>
#include <QStringList>
#include <QUrl>

#include <functional>
#include <memory>

class QWidget;

struct KXAlert {
    QString messageText{}, informativeText{};
    QStringList buttons{}; // in order, the first is the default; none = one localized "OK"
    QString suppressionTitle{}; // adds a check box
};

struct KXAlertAnswer {
    int button = -1; // position in buttons; -1: closed without an answer
    bool suppressed = false;
};

struct KXFilePanel {
    bool saves = false, allowsMultipleSelection = false, canChooseDirectories = false,
         canChooseFiles = true;
    QString title; // empty: the usual title of such a panel
    QString directory; // where it starts
    // A name without extension to save under. The next free one is proposed, as "Garden 2".
    QString nameFieldString;
    QStringList originals; // photographs: replacing one is asked in other words
    // Extensions. When saving, a name with none of them gets the first. They may change while the
    // panel is open, then call changed.
    QStringList allowedFileTypes;
    QWidget* accessoryView = nullptr; // stays the caller's
    std::function<void()> changed; // set by the panel
    QList<QUrl> URLs; // the answer; directory is its folder, else the one last shown
};

// Every question to the user goes through here, and tests answer it. Nothing waits inside a call:
// what follows an answer goes into the completion.
class KXDialogs {
public:
    static KXDialogs& shared();
    static void setShared(std::unique_ptr<KXDialogs> dialogs); // needs the application object
    virtual ~KXDialogs() = default;

    virtual void alert(
        const KXAlert& alert, QWidget* window, std::function<void(KXAlertAnswer)> completion)
        = 0;
    virtual void filePanel(std::shared_ptr<KXFilePanel> panel, QWidget* window,
        std::function<void(bool ok)> completion)
        = 0;
    // Tells each color while it is being chosen. The panel closes when the answer is given up; there
    // is only one, which another call takes over.
    [[nodiscard]] virtual std::shared_ptr<void> colorPanel(
        QColor color, QWidget* window, std::function<void(QColor)> colorDidChange)
        = 0;
    virtual void beep() = 0;

    // Worker threads only: waits for the answer. None comes when the program quits meanwhile.
    KXAlertAnswer alertFromWorker(const KXAlert& alert);
};
