/*
 * Keeps one set of product names for the whole process and joins them into titles. SetInfo stores
 * version and edition with the blank in front, so the getters only append the parts.
 */
#include "viewer/settings/productinfo.h"

namespace
{

struct Product {
    QString name = QStringLiteral("Unknown");
    QString edition; // with a blank before it
    QString version; // with a blank before it
    QString copyright;
};

Product &product()
{
    static Product product;
    return product;
}

} // namespace

void TProductInfo::SetInfo(const QString &name, const QString &edition, const QString &version,
                           const QString &copyright)
{
    QString trimmed = edition;
    // Blanks and control characters at the end go. "Pro " is stored as " Pro", and an edition of
    // blanks alone becomes empty, so it adds nothing to a title.
    while (!trimmed.isEmpty() && trimmed.back() <= u' ')
        trimmed.chop(1);
    product() = {name, trimmed.isEmpty() ? trimmed : u' ' + trimmed, u' ' + version, copyright};
}

QString TProductInfo::GetProductName()
{
    return product().name;
}

QString TProductInfo::GetTitle()
{
    return product().name + product().version + product().edition;
}

QString TProductInfo::GetFullTitle()
{
    return product().name + u'\u00AE' + product().version + product().edition;
}

QString TProductInfo::GetNameAndEdition()
{
    return product().name + product().edition;
}

QString TProductInfo::GetCopyrightText()
{
    return product().copyright;
}
