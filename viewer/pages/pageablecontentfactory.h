#pragma once

class IOpfPage;
class IPluginPageFactory;

// Which kind of page an item of the album makes.
namespace TPageableContentFactory
{

void RegisterPageKinds(); // once, before there is an album

// By the media type, else by the file's extension. Null: no kind of page takes it.
IPluginPageFactory *KindOfPage(const IOpfPage &item);

} // namespace TPageableContentFactory
