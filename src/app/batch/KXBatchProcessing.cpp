#include "batch/KXBatchProcessing.h"

#include "picturefiles/KXTypeIdentifier.h"
#include "picturefiles/WrittenFormat.h"

QStringList KXBatchProcessing::saveTypes()
{
    QStringList types;
    for (const WrittenFormat& format : WrittenFormat::all())
        types << format.identifier;
    return types;
}

QStringList KXBatchProcessing::readableSaveTypesForSaveTypes(const QStringList& types)
{
    QStringList names;
    for (const QString& type : types)
        names << KXTypeIdentifier::readableName(type);
    return names;
}
