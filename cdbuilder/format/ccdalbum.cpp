#include "cdbuilder/format/ccdalbum.h"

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
    info1 = settings.value("Cindral/Owner/Company").toString();
    info2 = settings.value("Cindral/Owner/Name").toString();
    info3 = settings.value("Cindral/Owner/Identity", "--").toString();
}

} // namespace cdbuilder
