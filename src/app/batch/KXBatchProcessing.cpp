#include "batch/KXBatchProcessing.h"

#include "resources/KXTypeIdentifier.h"

QStringList KXBatchProcessing::saveTypes()
{
    return {"public.jpeg", "public.png", "public.tiff", "public.jpeg-2000",
        "com.adobe.photoshop-image", "com.adobe.pdf"};
}

QStringList KXBatchProcessing::readableSaveTypesForSaveTypes(const QStringList& types)
{
    QStringList names;
    for (const QString& type : types)
        names << KXTypeIdentifier::readableName(type);
    return names;
}

QList<int> KXBatchProcessing::depthsForSaveType(const QString& type)
{
    if (type == "public.jpeg" || type == "com.adobe.pdf")
        return {8};
    return type == "public.tiff" ? QList{8, 16, 32} : QList{8, 16};
}
