#pragma once

#include "Kernel/iqtinterface.h"

// The opened album file as the main window and the commands see it.
class IOpfFile : public IQtInterface
{
public:
    bool Supported(const QString &name) const override
    {
        return name == "IOpfFile" || IQtInterface::Supported(name);
    }

    virtual bool IsModified() const = 0;
    virtual void SetModified(bool modified) = 0;
};
