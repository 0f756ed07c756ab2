#pragma once

#include <QList>

// The modes that one document has been in, newest first.
class KXModeService {
public:
    void addMode(quint64 mode);
    const QList<quint64>& modes() const { return m_modes; }

    quint64
    navigationMode() const; // the newest tool or hand mode, where an effect's mode returns to
    quint64 revertMode() const;

private:
    QList<quint64> m_modes;
};
