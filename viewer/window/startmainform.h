#pragma once

// The viewer library's one function, in plain C for any program that loads it.

#ifdef __cplusplus
extern "C" {
#endif

// Shows an album (a path or a web address) and returns when its window has been closed. May be
// called again, on the same thread, while there is no other Qt application object. All texts are
// UTF-8. The window stays in front of the host window; 0: there is none. The icon is a picture
// file; null: the viewer's own. The viewer's data lies in the folder "System" beside the program.
void StartMainForm(unsigned long hostWindow, const char *icon, const char *productName,
                   const char *edition, const char *version, const char *info,
                   const char *albumPath);

#ifdef __cplusplus
}
#endif
