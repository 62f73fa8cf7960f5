#pragma once

class QString;

// Where the discs and sticks appear that the user puts in.
QString VolumesFolder();
