#pragma once

#include "Kernel/iqtinterface.h"

#include <QImage>

#include <memory>

class CPageWidget;
class CPgWidget;
class CP;
class IContent;

// A page type: which files and media types it handles, how many pages a content of its kind
// needs, and how to make the content, the page widget and the editing widget of a page.
class IPluginPageFactory : public IQtInterface
{
public:
    virtual QString GetSupportedMime() const = 0;
    virtual QString GetSupportedExtensions() const = 0; // with their dots, joined by ","

    // The caller (a page agent) owns the page widget; index is the page within its content.
    virtual CPageWidget *CreateWidget(CP *agent, int index, int width, int height) = 0;
    // The editing widget belongs to the page widget; null when pages of this type have none.
    virtual CPgWidget *CreatePgWidget(CPageWidget *pageWidget) = 0;
    virtual IContent *CreateContent(const QString &url) = 0;

    // A page alone, as large as it fits on the screen, over the screen's background. Null: page
    // files and pictures are drawn as the editor reads them.
    virtual QImage DrawFitted(const IContent *content, const QImage &background, QSize screen) = 0;

    virtual int GetNumPages(IContent *content, int width, int height) = 0;
    virtual int GetPreferredSide(const IContent *content) const = 0; // -1 left, 1 right, 0 either
    virtual bool GetCenterfold(const IContent *content) const = 0;
};

// Base of the page types: one page on either side, a content with a file, no widgets.
class CPluginPageFactory : public IPluginPageFactory
{
public:
    bool Supported(const QString &name) const override;
    QString GetSupportedMime() const override { return {}; }
    QString GetSupportedExtensions() const override { return {}; }
    CPageWidget *CreateWidget(CP *agent, int index, int width, int height) override;
    CPgWidget *CreatePgWidget(CPageWidget *pageWidget) override;
    IContent *CreateContent(const QString &url) override;
    QImage DrawFitted(const IContent *, const QImage &, QSize) override { return {}; }
    int GetNumPages(IContent *content, int width, int height) override;
    int GetPreferredSide(const IContent *content) const override;
    bool GetCenterfold(const IContent *content) const override;
};

// The registry CContent::PageFactories is searched in the order of registration. It owns the
// page types until UnRegisterPageFactory deletes them, after the last content is gone.
void RegisterFactory(std::unique_ptr<IPluginPageFactory> factory);
void UnRegisterPageFactory();
