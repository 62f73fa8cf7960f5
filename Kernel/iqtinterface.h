#pragma once

#include <QString>

// Base of the editor's interfaces: a plain abstract class without QObject. Objects that
// count references override _AddRef and _Release; for all others they do nothing.
class IQtInterface
{
public:
    virtual ~IQtInterface() = default;

    virtual void _AddRef() { }
    virtual void _Release() { }
    virtual bool Supported(const QString &name) const { return name == "IQtInterface"; }
};
