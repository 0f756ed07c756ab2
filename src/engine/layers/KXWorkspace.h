#pragma once

#include <QStringList>

// A named set of filters.
class KXWorkspace {
public:
    KXWorkspace(QString identifier, QString name, QStringList filters)
        : m_identifier(std::move(identifier))
        , m_name(std::move(name))
        , m_filters(std::move(filters))
    {
    }

    QString identifier() const { return m_identifier; }
    QString name() const { return m_name; } // a key of texts where it comes with the program
    const QStringList& filters() const { return m_filters; } // identifiers, in their order

private:
    QString m_identifier, m_name;
    QStringList m_filters;
};
