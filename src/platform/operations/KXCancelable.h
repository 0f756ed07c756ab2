#pragma once

// Work that runs somewhere else and may be given up.
class KXCancelable {
public:
    virtual ~KXCancelable() = default;
    virtual void cancel() = 0;
};
