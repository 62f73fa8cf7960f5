/*
 * Leads items to the settings of an open album, and writes the text from ToString under the given
 * key of the settings file.
 */
#include "editor/settings/cmacattributeitem.h"

#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "Kernel/cinifile.h"

CBookSettings *CMacAttributeItem::settingsOf(const CCustomOpf *document)
{
    return document ? document->flipdoc() : nullptr;
}

bool CMacAttributeItem::SaveToIniFile(const QString &section, const QString &key) const
{
    return CIniFile::WritePrivateProfileString(section, key, ToString(), GetConfigFile());
}
