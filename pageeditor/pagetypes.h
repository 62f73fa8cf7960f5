#pragma once

#include "content/ipluginpagefactory.h"

// Album pages: .flp files.
class CpfFlp : public CPluginPageFactory
{
public:
    QString GetSupportedMime() const override;
    QString GetSupportedExtensions() const override;
    CPageWidget *CreateWidget(CP *agent, int index, int width, int height) override;
    CPgWidget *CreatePgWidget(CPageWidget *pageWidget) override;
};

// Picture files that are pages of their own: shown and edited like a page with one picture.
class CpfImage final : public CpfFlp
{
public:
    QString GetSupportedExtensions() const override;
};

// Register the page types, and what other folders need of page files. Called by main, once,
// before the main window is made.
void FlpInitialization();
void ImageInitialization();
