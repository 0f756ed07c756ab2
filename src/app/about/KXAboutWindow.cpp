#include "about/KXAboutWindow.h"

#include "controls/formControls.h"
#include "resources/KXBundle.h"
#include "resources/KXSLocalization.h"
#include "resources/application.h"
#include "resources/pictures.h"
#include "theme/theme.h"

static constexpr int pictureSide = 96, widthOfText = 300;

static QString textOfResource(const QString& name)
{
    QFile file(appBundle().pathForResource(name, "txt"));
    return file.open(QFile::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

QStringList KXAboutWindow::namesIn(const QString& text)
{
    static const QRegularExpression lineEnds("[\r\n]+");
    QStringList names = text.split(lineEnds, Qt::SkipEmptyParts);
    std::ranges::sort(names, [](const QString& name, const QString& next) {
        return QString::localeAwareCompare(name.toLower(), next.toLower()) < 0;
    });
    return names;
}

KXAboutWindow::KXAboutWindow()
{
    setWindowTitle(localized("About <AppName>"));
    QVBoxLayout* rows = addRows();
    rows->setSpacing(8);
    const auto add = [rows](QLabel* label, const QFont& font) {
        label->setFont(font);
        label->setAlignment(Qt::AlignCenter);
        label->setWordWrap(true);
        label->setFixedWidth(widthOfText);
        rows->addWidget(label);
    };
    auto* picture = new QLabel;
    picture->setPixmap(
        properImageNamed("lyrafen").pixmap(QSize(pictureSide, pictureSide), devicePixelRatioF()));
    add(picture, font());
    rows->addSpacing(8);
    add(new QLabel(applicationName()), kitFont(22, QFont::DemiBold));
    add(secondaryLabel(localized("Version %1").arg(longVersionString())), kitFont(12));
    rows->addSpacing(8);
    add(new QLabel(localized("A photo editor for high-dynamic-range pictures")), kitFont(13));
    rows->addSpacing(8);
    const QString names = namesIn(textOfResource("employees")).join(", ");
    add(outlet(namesTextView, "namesTextView", new QLabel(names)), kitFont(12));
    const QString copyright = appBundle().infoDictionary()["NSHumanReadableCopyright"].toString();
    add(outlet(copyrightLable, "copyrightLable", secondaryLabel(localized(copyright))),
        kitFont(11));
}
