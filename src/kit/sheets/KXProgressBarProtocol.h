#pragma once

// A bar that background progress can drive, see KXProgress. It may end at any time.
class KXProgressBarProtocol {
public:
    KXProgressBarProtocol() = default;
    virtual ~KXProgressBarProtocol();
    KXProgressBarProtocol(const KXProgressBarProtocol&) = delete;
    KXProgressBarProtocol& operator=(const KXProgressBarProtocol&) = delete;

    virtual void startProgress() = 0;
    virtual void stopProgress() = 0;
    virtual double progress() const = 0; // from 0 to 1
    virtual void setProgress(double progress) = 0;
};
