#pragma once

#include "basics/Result.h"
#include "notifications/KXObservers.h"
#include "processor/KXImageProcessor.h"

#include <deque>
#include <stop_token>

class KXDocument;

// Renders the finished picture of a document for everything that leaves the editor, one request
// after the other. The latest result is kept until the picture changes.
class KXExportService {
public:
    using Image = std::shared_ptr<KXImage>;
    using Processor = std::shared_ptr<KXImageProcessor>;

    struct Request {
        QSizeF newSize{}; // as it is seen
        int colorSpace = 0; // as in ColorProfile::withCode
        ColorProfile::Ref profile{}; // instead of that, if there is one
        int depth = 16; // 8, 16 or 32
        int sharpenLevel = 0; // what the processor was given for it
        Processor processor{}; // a copy to render; null: the picture as it is
        bool silent = false; // without a progress sheet
        std::stop_token stop{}; // cancels it; a sheet has a button for that, too
    };
    // Once, later: the upright picture or the reason why there is none. That of a cancelled request
    // is renderWasCancelled.
    using Callback = std::function<void(const Result<Image>& image)>;

    explicit KXExportService(KXDocument& document);
    void generateImageForExport(const Request& request, Callback callback);

private:
    struct Kind {
        QSize size;
        int colorSpace = 0;
        ColorProfile::Ref profile;
        int depth = 0, sharpenLevel = 0;
        bool operator==(const Kind&) const = default;
    };
    struct Kept {
        Image image;
        Kind kind;
    };
    struct Job;
    using JobRef = std::shared_ptr<Job>;

    void startNext();
    void render(const JobRef& job, const Processor& processor);
    void finish(const JobRef& job, const Result<Image>& image);

    KXDocument& m_document; // the owner
    Kept m_kept;
    quint64 m_change = 0; // counts those of the picture
    std::deque<JobRef> m_waiting;
    JobRef m_running;
    KXObservers m_observers;
    KXGuard m_guard;
};
