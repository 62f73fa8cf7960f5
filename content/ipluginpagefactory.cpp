/*
 * Gives page types their default answers and fills and empties the registry that owns them,
 * CContent::PageFactories.
 */
#include "content/ipluginpagefactory.h"

#include "content/ccontent.h"

bool CPluginPageFactory::Supported(const QString &name) const
{
    // Adds its own interface name to those that the base class knows.
    return name == "IPluginPageFactory" || IPluginPageFactory::Supported(name);
}

CPageWidget *CPluginPageFactory::CreateWidget(CP *, int, int, int)
{
    return nullptr;
}

CPgWidget *CPluginPageFactory::CreatePgWidget(CPageWidget *)
{
    return nullptr;
}

IContent *CPluginPageFactory::CreateContent(const QString &url)
{
    return new CContentUrl(url, this);
}

int CPluginPageFactory::GetNumPages(IContent *, int, int)
{
    return 1;
}

int CPluginPageFactory::GetPreferredSide(const IContent *) const
{
    return 0;
}

bool CPluginPageFactory::GetCenterfold(const IContent *) const
{
    return false;
}

void RegisterFactory(std::unique_ptr<IPluginPageFactory> factory)
{
    // A null factory is dropped, so that searches of the registry need not expect one from here.
    if (factory)
        CContent::PageFactories.push_back(std::move(factory));
}

void UnRegisterPageFactory()
{
    CContent::PageFactories.clear();
}
