#pragma once

#include "dialogs/KXDialogs.h"
#include "time/KXDelayedCall.h"

#include <QFileInfo>

#include <gtest/gtest.h>

#include <deque>

// Answers in place of the user and keeps what was asked:
//
//     KXScriptedDialogs& dialogs = KXScriptedDialogs::install();
//     dialogs.alertAnswers = {{.button = 1}};
//     dialogs.panelAnswers = {{"/pictures/a.jpg"}, {}}; // the second one is cancelled
//
// A question without an answer fails the test. Answers come in a later turn of the main loop.
class KXScriptedDialogs : public KXDialogs {
public:
    static KXScriptedDialogs& install()
    {
        auto dialogs = std::make_unique<KXScriptedDialogs>();
        KXScriptedDialogs& scripted = *dialogs;
        setShared(std::move(dialogs));
        return scripted;
    }

    std::deque<KXAlertAnswer> alertAnswers;
    std::deque<QStringList> panelAnswers; // paths; the extension is part of them also when saving

    std::vector<KXAlert> alerts;
    std::vector<std::shared_ptr<KXFilePanel>> panels;
    std::function<void(QColor)> colorDidChange; // while a color panel is open
    int beeps = 0;

    void alert(
        const KXAlert& alert, QWidget*, std::function<void(KXAlertAnswer)> completion) override
    {
        alerts.push_back(alert);
        const KXAlertAnswer answer = takeFirst(alertAnswers, alert.messageText);
        callLater(0, [=] { completion(answer); });
    }

    void filePanel(
        std::shared_ptr<KXFilePanel> panel, QWidget*, std::function<void(bool)> completion) override
    {
        panels.push_back(panel);
        const QStringList paths = takeFirst(panelAnswers, "a file panel");
        callLater(0, [=] {
            panel->URLs.clear();
            for (const QString& path : paths) {
                panel->URLs << QUrl::fromLocalFile(path);
                panel->directory = QFileInfo(path).path();
            }
            completion(!paths.isEmpty());
        });
    }

    std::shared_ptr<void> colorPanel(
        QColor, QWidget*, std::function<void(QColor)> callback) override
    {
        colorDidChange = std::move(callback);
        return std::shared_ptr<void>(nullptr, [this](void*) { colorDidChange = nullptr; });
    }

    void beep() override { ++beeps; }

private:
    template <class Answer>
    static Answer takeFirst(std::deque<Answer>& answers, const QString& question)
    {
        if (answers.empty()) {
            ADD_FAILURE() << "Nobody answers: " << question.toStdString();
            return {};
        }
        Answer answer = std::move(answers.front());
        answers.pop_front();
        return answer;
    }
};
