#pragma once

#include "commands/KXUIValidator.h"
#include "console/KXPluginCommand.h"
#include "dialogs/KXDialogs.h"
#include "document/KXDocument.h"
#include "sheets/KXSheet.h"
#include "time/KXDelayedCall.h"

#include <QApplication>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLabel>
#include <QMenuBar>
#include <QTest>

#include <random>

// A user who tries everything: pointer, keys, console, and any answer to a question. The same seed
// does the same again. Each step is printed before it is made.
class RandomHand : public KXDialogs {
public:
    explicit RandomHand(unsigned seed)
        : m_numbers(seed)
    {
    }
    int below(int end) { return std::uniform_int_distribution(0, end - 1)(m_numbers); }
    const auto& oneOf(const auto& choices) { return choices[below(int(std::size(choices)))]; }

    void makeStep(KXDocument& document, QWidget& window)
    {
        QWidget& ground = inFront(window);
        const int kind = below(10);
        if (&ground != &window || kind < 3)
            usePointer(*oneOf(controlsIn(ground)));
        else if (kind < 7)
            usePointer(*window.findChild<QWidget*>("imageView"));
        else if (kind == 7)
            pressKey(window);
        else if (kind == 8)
            turnDial(document);
        else
            sendCommand(document);
    }

    static QWidget& inFront(QWidget& window)
    {
        if (QWidget* popup = QApplication::activePopupWidget())
            return *popup;
        if (QWidget* dialog = QApplication::activeModalWidget())
            return *dialog;
        QWidget* sheet = KXSheet::attachedSheet(&window);
        return sheet ? *sheet : window;
    }

private:
    // Without what leads out of the picture.
    static QList<QWidget*> controlsIn(QWidget& ground)
    {
        static const QStringList waysOut{
            "openButton", "batchButton", "shareButton", "pluginsButton"};
        QList<QWidget*> controls = ground.findChildren<QWidget*>();
        erase_if(controls, [](const QWidget* view) {
            return view->findChild<QWidget*>() || !view->isEnabled()
                || view->visibleRegion().isEmpty() || qobject_cast<const QLabel*>(view)
                || qobject_cast<const QMenuBar*>(view) || waysOut.contains(view->objectName());
        });
        return controls.isEmpty() ? QList{&ground} : controls;
    }

    void usePointer(QWidget& view)
    {
        const QRect seen = view.visibleRegion().boundingRect();
        const QRect area = seen.isEmpty() ? view.rect() : seen; // its children may cover it
        const auto place
            = [&] { return area.topLeft() + QPoint(below(area.width()), below(area.height())); };
        const QPoint from = place(), to = below(3) ? place() : from;
        qDebug() << "drag" << view.metaObject()->className() << view.objectName() << from << to;
        drag(*view.window(), view.mapTo(view.window(), from), to - from);
    }

    // What is dragged out of a list waits for the release, so that comes by itself.
    void drag(QWidget& ground, QPoint from, QPoint way)
    {
        const QPointer window = ground.windowHandle(); // a press or release may close it
        const Qt::KeyboardModifiers held = oneOf(modifiers);
        QTest::mousePress(window, Qt::LeftButton, held, from);
        callLater(0, [=] {
            if (window)
                QTest::mouseRelease(window, Qt::LeftButton, held, from + way);
        });
        if (window && !way.isNull())
            QTest::mouseMove(window, from + way);
    }

    // Without B and P, which lead to the batch and to the printer.
    void pressKey(QWidget& window)
    {
        static constexpr int keys[] = {Qt::Key_Return, Qt::Key_Escape, Qt::Key_Backspace,
            Qt::Key_Tab, Qt::Key_Left, Qt::Key_Right, Qt::Key_Up, Qt::Key_Down, Qt::Key_Delete};
        static constexpr std::string_view signs = " ACDEFGHIJKLMNOQRSTUVWXYZ0123456789[]\\;/+-=";
        const int key = below(3) ? oneOf(signs) : oneOf(keys);
        const Qt::KeyboardModifiers held = oneOf(modifiers);
        qDebug() << "press" << QKeySequence(key | held);
        QTest::keyClick(window.windowHandle(), Qt::Key(key), held);
    }

    static void send(KXDocument& document, const QJsonObject& line)
    {
        const QString text = QJsonDocument(line).toJson(QJsonDocument::Compact);
        qDebug().noquote() << text;
        KXPluginCommand::commandFromJSON(text)->executeCommand(document);
    }

    void turnDial(KXDocument& document)
    {
        std::vector<std::pair<QString, QString>> dials;
        for (const auto& filter : document.imageProcessor()->activeLayer()->subLayers())
            for (const auto& effect : filter->effects())
                for (const auto& parameter : effect->parameters())
                    dials.emplace_back(effect->identifier(), parameter->identifier());
        if (dials.empty())
            return;
        const auto& [effect, parameter] = oneOf(dials);
        send(document, {{"type", effect}, {"name", parameter}, {"deltaValue", below(99) - 49}});
    }

    void sendCommand(KXDocument& document)
    {
        QStringList possible;
        for (const Command& command : commands())
            if (KXUIValidator(document).enabledMark(command.mark))
                possible << command.identifier;
        send(document, {{"type", "command"}, {"name", oneOf(possible)}});
    }

    void alert(
        const KXAlert& alert, QWidget*, std::function<void(KXAlertAnswer)> completion) override
    {
        const int button = below(std::max(1, int(alert.buttons.size())));
        qDebug() << "answer" << button << "to" << alert.messageText;
        callLater(0, [=] { completion({button}); });
    }
    void filePanel(
        std::shared_ptr<KXFilePanel>, QWidget*, std::function<void(bool)> completion) override
    {
        callLater(0, [=] { completion(false); });
    }
    std::shared_ptr<void> colorPanel(QColor, QWidget*, std::function<void(QColor)>) override
    {
        return {};
    }
    void beep() override { }

    static constexpr Qt::KeyboardModifiers modifiers[]
        = {{}, {}, {}, Qt::ShiftModifier, Qt::ControlModifier, Qt::AltModifier};

    std::mt19937 m_numbers;
};
