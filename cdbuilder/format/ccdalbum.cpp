#include "cdbuilder/format/ccdalbum.h"

#include "cdbuilder/format/ccdinfo.h"
#include "Kernel/programsettings.h"

namespace cdbuilder
{

CCDAlbum::CCDAlbum()
{
    const QSettings settings = ProgramSettings();
    company = settings.value("Cindral/GeneralInformation/Company").toString();
    if (company.isEmpty())
        company = QStringLiteral("Created with Mac Lorvane 3 Pro");
    url = settings.value("Cindral/GeneralInformation/Url").toString();
    const OwnerIdentity owner = ReadOwnerIdentity();
    info1 = owner.company;
    info2 = owner.name;
    info3 = owner.identity;
}

} // namespace cdbuilder
