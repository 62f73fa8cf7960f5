/*
 * Cuts attribute text into tokens and writes an item's text form to the configuration file.
 */
#include "editor/cmacattributeitem.h"

#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "Kernel/cinifile.h"

#include <algorithm>

namespace
{

bool isSeparator(QChar c)
{
    return c == u'\r' || c == u'\n' || c == u' ' || c == u'\t';
}

} // namespace

// Takes the token out of text, along with leading separators and one delimiter behind it. A null
// delimiter means any separator. With ';' the text " a b;c" gives "a b" and leaves "c".
QString CMacAttributeItem::NextToken(QString &text, QChar delimiter)
{
    const auto first = std::find_if_not(text.cbegin(), text.cend(), isSeparator);
    const auto last = std::find_if(first, text.cend(), [delimiter](QChar c) {
        return c.isNull() || (delimiter.isNull() ? isSeparator(c) : c == delimiter);
    });
    const QString token(first, last - first);
    // A null character ends the text and is not removed, so later calls return empty tokens.
    const bool isEnd = last == text.cend() || last->isNull();
    text.remove(0, last - text.cbegin() + (isEnd ? 0 : 1));
    return token;
}

CBookSettings *CMacAttributeItem::settingsOf(const CCustomOpf *document)
{
    return document ? document->flipdoc() : nullptr;
}

bool CMacAttributeItem::SaveToIniFile(const QString &section, const QString &key) const
{
    return CIniFile::WritePrivateProfileString(section, key, ToString(), GetConfigFile());
}
