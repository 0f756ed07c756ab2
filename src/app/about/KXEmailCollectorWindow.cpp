#include "about/KXEmailCollectorWindow.h"

#include "controls/formControls.h"
#include "dialogs/KXDialogs.h"
#include "reporting/KXStatistics.h"
#include "resources/KXSLocalization.h"
#include "resources/KXServiceUtils.h"

#include <QProgressBar>

static constexpr int fieldWidth = 260;

// ---- the view

KXEmailCollectorWindow::KXEmailCollectorWindow()
{
    setWindowTitle(localized("Free Looks"));
    QVBoxLayout* rows = addRows();
    rows->addWidget(outlet(emailCollectorView, "emailCollectorView", new QWidget));
    auto* form = new QFormLayout(emailCollectorView);
    form->setContentsMargins({});
    form->addRow(new QLabel(localized("Get a pack of black and white looks by email.")));
    const auto addField = [&](QLineEdit*& field, const char* name, const char* title) {
        addFormRow(form, localized(title), outlet(field, name, new QLineEdit));
        field->setFixedWidth(fieldWidth);
    };
    addField(nameTextField, "nameTextField", "Name");
    addField(emailTextField, "emailTextField", "Email");
    form->addRow(outlet(progressIndicator, "progressIndicator", new QProgressBar));
    progressIndicator->setRange(0, 0); // nobody knows how long it takes

    outlet(getPresetsButton, "getPresetsButton", formButton(localized("Get Looks")));
    getPresetsButton->setDefault(true);
    form->addRow("", getPresetsButton);
    connect(getPresetsButton, &QPushButton::clicked, this, [this] { getPresets(); });

    rows->addWidget(outlet(successView, "successView",
        new QLabel(localized("Thank you. The looks are on their way to you."))));
    successView->hide();
    showProgress(false);
}

void KXEmailCollectorWindow::showProgress(bool isShown)
{
    progressIndicator->setVisible(isShown);
    for (QWidget* control :
        {(QWidget*)nameTextField, (QWidget*)emailTextField, (QWidget*)getPresetsButton})
        control->setDisabled(isShown);
}

void KXEmailCollectorWindow::showSuccessView()
{
    emailCollectorView->hide();
    successView->show();
}

// ---- the subscription

enum Code { wrongEmail = 5, noName = 7 }; // the others are the service's

void KXEmailCollectorWindow::getPresets()
{
    const QString email = emailTextField->text().trimmed();
    if (nameTextField->text().isEmpty())
        return showAlertForEmailCollectorErrorCode(noName);
    if (!KXServiceUtils::validateEmail(email))
        return showAlertForEmailCollectorErrorCode(wrongEmail);

    showProgress(true);
    const QUrl link = KXServiceUtils::externalProperties()["KXEmailCollectorLink"].toUrl();
    const auto finish = [this](bool isSubscribed, int code) {
        if (!isVisible())
            return; // closed meanwhile
        showProgress(false);
        if (!isSubscribed)
            return showAlertForEmailCollectorErrorCode(code);
        KXStatistics::emailSubscribed();
        showSuccessView();
    };
    KXServiceUtils::subscribeUserWithName(nameTextField->text(), email, link, m_guard(finish));
}

void KXEmailCollectorWindow::showAlertForEmailCollectorErrorCode(int code)
{
    static constexpr char checkEmail[]
        = "We will send the presets via email, so make sure it is correct.";
    static const std::map<int, std::pair<const char*, const char*>> texts{
        {2, {"Your email domain was not recognized.", checkEmail}},
        {3, {"The email was not send. Please try again.", ""}},
        {wrongEmail,
            {"We think your email format is incorrect. Please double check it.", checkEmail}},
        {6, {"We think your email format is incorrect. Please double check it.", checkEmail}},
        {noName,
            {"We think there is an error in the name field.",
                "Please fix it to get the presets. Thank you."}},
        {8, {"Your email was not recognized.", checkEmail}},
        {9,
            {"It looks like you have earlier unsubscribed this email from receiving anything from "
             "Tarvell. Please use another email.",
                ""}},
    };
    const auto found = texts.find(code);
    const auto [message, explanation] = found != texts.end()
        ? found->second
        : std::pair("Internet connection is required.",
            "You need to be connected to the internet to get the presets.");
    KXDialogs::shared().alert(
        {localized(message), localized(explanation)}, this, [](KXAlertAnswer) {});
}
