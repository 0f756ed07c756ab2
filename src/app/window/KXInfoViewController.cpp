#include "window/KXInfoViewController.h"

#include "classes/classes.h"
#include "processor/KXHDRImageProcessor.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"
#include "theme/uiProperties.h"
#include "views/KXAbstractBackgroundView.h"

#include <QLabel>

static const bool registered = registerClass<KXInfoViewController, KXViewController>();

// ---- the texts; empty ones tell that nothing is known

static QString isoText(const KXExifInfo& info)
{
    return info.isoSpeed > 0 ? QString("ISO %1").arg(int(info.isoSpeed)) : QString();
}

static QString focalLengthText(const KXExifInfo& info)
{
    const double length = std::round(info.focaleLen * 10) / 10;
    return length > 0 ? QLocale().toString(length, 'f', length == std::floor(length) ? 0 : 1) + "mm"
                      : QString();
}

static QString apertureText(const KXExifInfo& info)
{
    const bool isWhole = info.fNumber == std::floor(info.fNumber);
    return info.fNumber > 0 ? "f/" + QString::number(info.fNumber, 'f', isWhole ? 0 : 1)
                            : QString();
}

static double inTenths(double stops) { return std::round(stops * 10) / 10 + 0.0; } // never -0.0

static QString withSign(double stops) { return QString::asprintf("%+.1f", inTenths(stops)); }

// Exposures that differ by less than a tenth of a stop are told as one.
static QString exposuresText(const QList<double>& stops)
{
    if (stops.size() < 2)
        return {};
    const auto [least, most] = std::ranges::minmax(stops);
    if (std::isinf(least) || std::isinf(most))
        return QString("EV  %1....%2").arg(withSign(least), withSign(most));
    const double middle = std::accumulate(stops.begin(), stops.end(), 0.0) / double(stops.size());
    const auto tenths = [](double value) { return int(value * 10); };
    if (tenths(least) == tenths(most) && tenths(least) == tenths(middle))
        return {};
    return QString("EV  %1....%2....%3")
        .arg(withSign(least), QString::number(inTenths(middle), 'f', 1), withSign(most));
}

// ---- the view

QWidget* KXInfoViewController::makeView()
{
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(uiPropertiesColorForKey("KXInfoViewControllerBackgroundColorKey"));
    view->setFixedHeight(28);
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins(theme().margin, 0, theme().margin, 0);
    columns->setSpacing(theme().spacing);
    const std::pair<QLabel*&, const char*> labels[] = {
        {noEXIFLabel, "noEXIFLabel"},
        {isoLabel, "isoLabel"},
        {focalLength, "focalLength"},
        {apertureLabel, "apertureLabel"},
        {evLabel, "evLabel"},
        {imagesCountLabel, "imagesCountLabel"},
    };
    for (const auto& [label, name] : labels) {
        addOutlet(columns, label, name);
        label->setFont(kitFont());
    }
    noEXIFLabel->setText(localized("No EXIF Data"));
    return view;
}

void KXInfoViewController::viewDidLoad() { updateWithImageInfo(nullptr); }

// With equal gaps between what is known.
static void spreadLabels(QWidget* view)
{
    auto* columns = static_cast<QHBoxLayout*>(view->layout());
    while (QLayoutItem* item = columns->takeAt(0))
        delete item;
    for (QLabel* label : view->findChildren<QLabel*>()) {
        if (label->isHidden())
            continue;
        if (columns->count())
            columns->addStretch();
        columns->addWidget(label);
    }
}

// ---- the document

void KXInfoViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(model);
    setViewModel(model ? model->imageProcessorWrapper() : nullptr);
}

std::vector<KXNotificationObserver> KXInfoViewController::notificationObserversForMainModel()
{
    return {{KXDocumentNotification::didChangeImageProcessorWrapper, mainModel,
        [this] { setViewModel(mainModel->imageProcessorWrapper()); }}};
}

void KXInfoViewController::setViewModel(std::shared_ptr<KXImageProcessorViewModel> model)
{
    if (m_viewModel)
        m_viewModel->removeObserver(this);
    m_viewModel = std::move(model);
    if (m_viewModel)
        m_viewModel->addObserver(this);
    didChangeExifInfo(m_viewModel.get());
}

void KXInfoViewController::didChangeExifInfo(KXImageProcessorViewModel* model)
{
    view();
    updateWithImageInfo(model ? model->exifInfo().get() : nullptr);
}

void KXInfoViewController::updateWithImageInfo(const KXExifInfo* info)
{
    const bool isKnown
        = info && (info->isoSpeed >= 0 || info->fNumber >= 0 || info->focaleLen >= 0);
    const auto show = [](QLabel* label, const QString& text) {
        label->setText(text);
        label->setHidden(text.isEmpty());
    };
    show(isoLabel, isKnown ? isoText(*info) : QString());
    show(focalLength, isKnown ? focalLengthText(*info) : QString());
    show(apertureLabel, isKnown ? apertureText(*info) : QString());
    noEXIFLabel->setHidden(isKnown);

    const auto merged = std::dynamic_pointer_cast<KXHDRImageProcessor>(
        m_viewModel ? m_viewModel->processor() : nullptr);
    show(evLabel, merged ? exposuresText(merged->hdrEVValues()) : QString());
    const qsizetype count = mainModel ? mainModel->sourcePaths().size() : 0;
    show(imagesCountLabel, isKnown && count > 1 ? QString("%1 img").arg(count) : QString());
    spreadLabels(view());
}
