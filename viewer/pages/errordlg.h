#pragma once

class QString;

// Tells the user that page files of the open album were made by a newer version of the program.
// Each file is named once; the notice comes when the program is idle, so that pages go on loading.
// GUI thread only.

void ResetFileErrors(); // before an album is opened
void AddNewerPage(const QString &fileName);
