#include "effects/DataType.h"

QString pathInData(DataType type, const QVariant& data)
{
    if (type == DataType::NamedFile)
        return data.toMap().value(KXParameterOptionalDataPathKey).toString();
    return type == DataType::Texture ? data.toString() : QString();
}
