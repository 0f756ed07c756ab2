#include "batch/KXVeltrixBatchProcessViewController.h"

#include "batch/KXBatchProgressIndicator.h"
#include "canvas/screenColors.h"
#include "dialogs/KXDialogs.h"
#include "picturefiles/KXImageUtils.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "time/threads.h"

QWidget* KXVeltrixBatchProcessViewController::makeView()
{
    QWidget* view = KXBatchProcessViewController::makeView();
    view->layout()->addWidget(m_completion.view());
    return view;
}

void KXVeltrixBatchProcessViewController::viewDidLoad()
{
    m_completion.view()->hide();
    m_completion.onOkButton = [this] { okButtonPressed(); };
}

void KXVeltrixBatchProcessViewController::startProcessing(
    std::shared_ptr<KXLyrVeltrixBatchProcessingController> run)
{
    view();
    processingController = m_run = std::move(run);
    progressIndicator->setMaxValue(int(m_run->items.size()));
    progressIndicator->setCurrentValue(0);
    updateStatusLabel();

    m_run->imageStartProcessBlock = [this](const BatchItem& item) { itemDidStart(item); };
    m_run->previewBlock = [this](const BatchItem& item, const KXImage::Ref& preview) {
        showPicture(item, preview);
    };
    m_run->imageEndProcessBlock
        = [this](const BatchItem& item, const Result<>& done) { itemDidEnd(item, done); };
    m_run->completionHandler
        = [this](const std::vector<BatchItem>& unprocessed) { runDidEnd(unprocessed); };
    m_run->processImages();
}

// ---- the picture that is being made

// The first one may take a while; until then the photograph itself shows.
void KXVeltrixBatchProcessViewController::itemDidStart(const BatchItem& item)
{
    if (!previewImageView->pixmap().isNull() || !destPathLabel->text().isEmpty())
        return;
    destPathLabel->setText(item.newPath);
    const QString path = item.source().toLocalFile();
    performBackgroundBlock(
        [=] { return KXImageUtils::thumbCGImageWithPath(path, ItemWork::previewSide); },
        m_guard([=, this](const KXImage::Ref& picture) {
            if (picture && previewImageView->pixmap().isNull())
                showPicture(item, picture);
        }));
}

void KXVeltrixBatchProcessViewController::showPicture(
    const BatchItem& item, const KXImage::Ref& picture)
{
    destPathLabel->setText(item.newPath);
    updateMainImage(QPixmap::fromImage(picture->CGImage(screenColorsOf(*view()))));
}

// ---- how it goes

void KXVeltrixBatchProcessViewController::itemDidEnd(const BatchItem& item, const Result<>& done)
{
    if (done) {
        m_result.made.push_back(item);
    } else {
        m_result.failed.push_back({item, done.error().text});
        if (!std::exchange(m_hasAsked, true))
            askWhetherToContinue(m_result.failed.back());
    }
    progressIndicator->setCurrentValue(int(m_result.made.size() + m_result.failed.size()));
    updateStatusLabel();
}

// The run goes on meanwhile, and later failures are told at its end.
void KXVeltrixBatchProcessViewController::askWhetherToContinue(const BatchResult::Failed& failed)
{
    const KXAlert question{
        .messageText = localized("“%1” could not be made.").arg(failed.item.title()),
        .informativeText = failed.reason,
        .buttons = {localized("Continue"), localized("Stop")}};
    m_isAsking = true;
    KXDialogs::shared().alert(question, view()->window(), m_guard([this](KXAlertAnswer answer) {
        m_isAsking = false;
        if (answer.button == 1)
            m_run->stopProcessing();
        if (m_hasEnded)
            showResult();
    }));
}

void KXVeltrixBatchProcessViewController::runDidEnd(const std::vector<BatchItem>& unprocessed)
{
    m_hasEnded = true;
    m_result.isFinished = unprocessed.empty();
    m_result.isFinished ? KXGenericAction::batchProcessingProcessed().fire()
                        : KXGenericAction::batchProcessingCanceled().fire();
    for (const BatchItem& item : unprocessed)
        m_result.failed.push_back({item, {}});
    if (!m_isAsking)
        showResult();
}

void KXVeltrixBatchProcessViewController::showResult()
{
    processingContainer->hide();
    m_completion.showResult(m_result);
    m_completion.view()->show();
}
