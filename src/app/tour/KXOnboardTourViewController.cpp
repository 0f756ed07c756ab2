#include "tour/KXOnboardTourViewController.h"

#include "classes/classes.h"
#include "resources/KXBundle.h"
#include "resources/KXSLocalization.h"
#include "tables/KXMode.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"

#include <QKeyEvent>
#include <QTextBrowser>
#include <QTextCursor>

static const bool registered = registerClass<KXOnboardTourViewController, KXViewController>();

static constexpr QSize pageSize(680, 462), pictureSize(576, 324);
static constexpr char endOfTour[] = "skipPcView"; // a link of the last page

namespace {

// Its button has the focus and takes Return by itself.
class TourView : public KXAbstractBackgroundView {
public:
    std::function<void()> escaped, resized;

protected:
    void resizeEvent(QResizeEvent* event) override
    {
        KXAbstractBackgroundView::resizeEvent(event);
        layout()->activate();
        resized();
    }

    void keyPressEvent(QKeyEvent* event) override
    {
        if (event->key() == Qt::Key_Escape)
            escaped();
        else
            KXAbstractBackgroundView::keyPressEvent(event);
    }
};

} // namespace

static QString styleOfPages()
{
    return QString("h1 { font-size: 22px; font-weight: 600; color: %1; }"
                   "p { font-size: 14px; color: %2; }"
                   "a { color: %3; text-decoration: none; }")
        .arg(theme().text.name(), theme().secondaryText.name(), theme().accent.name());
}

QWidget* KXOnboardTourViewController::makeView()
{
    auto* view = new TourView;
    view->setBackgroundColor(theme().window);
    auto* rows = new QVBoxLayout(view);
    rows->addStretch();

    addOutlet(rows, page, "page");
    rows->setAlignment(page, Qt::AlignHCenter);
    page->setFixedWidth(pageSize.width());
    page->setMaximumHeight(pageSize.height()); // less on a small screen
    rows->setStretchFactor(page, 1);
    view->resized = [this] { fitPicture(); };
    QObject::connect(page, &QTextBrowser::sourceChanged, view, [this] { pageDidChange(); });
    page->setFrameShape(QFrame::NoFrame);
    page->viewport()->setAutoFillBackground(false);
    page->setFocusPolicy(Qt::NoFocus);
    page->document()->setDefaultStyleSheet(styleOfPages());
    page->setOpenLinks(false);
    QObject::connect(
        page, &QTextBrowser::anchorClicked, view, [this](const QUrl& link) { follow(link); });

    addOutlet(rows, nextButton, "nextButton");
    rows->setAlignment(nextButton, Qt::AlignHCenter);
    nextButton->setFont(kitFont(13));
    nextButton->setDefault(true);
    QObject::connect(nextButton, &QAbstractButton::clicked, view, [this] { follow(nextPage()); });

    addOutlet(rows, skipButton, "skipButton");
    rows->setAlignment(skipButton, Qt::AlignHCenter);
    skipButton->setText(localized("Skip"));
    skipButton->setFont(kitFont(13));
    skipButton->setFlat(true);
    skipButton->setFontColor(theme().secondaryText);
    QSizePolicy policy = skipButton->sizePolicy();
    policy.setRetainSizeWhenHidden(true);
    skipButton->setSizePolicy(policy);
    QObject::connect(skipButton, &QAbstractButton::clicked, view, [this] { skipPcView(); });
    rows->addStretch();
    view->escaped = [this] { skipPcView(); };
    return view;
}

void KXOnboardTourViewController::viewDidLoad()
{
    page->setSource(QUrl::fromLocalFile(appBundle().pathForResource("OnboardTour/index", "html")));
}

static QTextCursor pictureOf(const QTextBrowser& page)
{
    return page.document()->find(QString(QChar::ObjectReplacementCharacter));
}

QUrl KXOnboardTourViewController::nextPage() const
{
    return page->source().resolved(pictureOf(*page).charFormat().anchorHref());
}

void KXOnboardTourViewController::pageDidChange()
{
    fitPicture();
    const bool isLast = nextPage().fileName() == endOfTour;
    nextButton->setText(isLast ? localized("Start") : localized("Next"));
    skipButton->setVisible(!isLast);
}

// Gives up some of its height where the page has less, so that the links below it stay in view.
void KXOnboardTourViewController::fitPicture()
{
    const int height = pictureSize.height() + page->height() - pageSize.height();
    const QSize size = pictureSize.scaled(
        pictureSize.width(), std::max(height, pictureSize.height() / 3), Qt::KeepAspectRatio);
    QTextCursor picture = pictureOf(*page);
    QTextImageFormat format = picture.charFormat().toImageFormat();
    format.setWidth(size.width());
    format.setHeight(size.height());
    picture.setCharFormat(format);
}

void KXOnboardTourViewController::viewDidAppear() { nextButton->setFocus(); }

void KXOnboardTourViewController::follow(const QUrl& link)
{
    if (link.fileName() == endOfTour)
        skipPcView();
    else
        page->setSource(link);
}

void KXOnboardTourViewController::skipPcView()
{
    setOnboardingAlreadyShown();
    startTransitFromOnboarding();
}

void KXOnboardTourViewController::newUserTransitFromOnboarding()
{
    mainModel->appState()->transitStartWithRelease(KXModeLoad);
}
