#include "about/KXRateWindow.h"

#include "controls/formControls.h"
#include "processes/opening.h"
#include "resources/KXSLocalization.h"
#include "resources/KXServiceUtils.h"
#include "resources/application.h"

static const std::pair<const char*, const char*> answers[]{
    {"Write a Review", "KXAppStoreSendReview"}, {"Send Feedback", "KXAppStoreSendFeedback"}};

static QString linkWithKey(const char* key)
{
    return KXServiceUtils::externalProperties()[key].toString();
}

bool KXRateWindow::canBeShown()
{
    return std::ranges::any_of(
        answers, [](const auto& answer) { return !linkWithKey(answer.second).isEmpty(); });
}

KXRateWindow::KXRateWindow()
{
    setWindowTitle(applicationName());
    setWindowModality(Qt::WindowModal);
    QVBoxLayout* rows = addRows();
    rows->addWidget(new QLabel(localized("Thank you for using %1.").arg(applicationName())));

    const auto addButton = [&](const char* title, const QString& link) {
        QPushButton* button = formButton(localized(title));
        rows->addWidget(button);
        connect(button, &QPushButton::clicked, this, [=, this] {
            openLink(link);
            accept();
        });
        return button;
    };
    for (const auto& [title, key] : answers)
        addButton(title, linkWithKey(key))->setHidden(linkWithKey(key).isEmpty());
    addButton("Cancel", {});
}
