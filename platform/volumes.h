#pragma once

class QString;

// Where the discs and sticks appear that the user puts in.
QString VolumesFolder();

// Tells the disk of an existing file or folder from others that get the same place in turn. Empty
// when the system does not know it.
QString VolumeId(const QString &path);
