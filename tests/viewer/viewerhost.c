/* A program that loads the viewer as an album CD's launcher does:
       viewerhost LIBRARY ALBUM...
   It shows the albums one after the other. */
#include "viewer/window/startmainform.h"

#include <dlfcn.h>
#include <stdio.h>

int main(int argc, char **argv)
{
    void *const library = argc > 1 ? dlopen(argv[1], RTLD_NOW | RTLD_LOCAL) : NULL;
    void (*start)(unsigned long, const char *, const char *, const char *, const char *,
                  const char *, const char *) = NULL;
    if (library)
        *(void **)&start = dlsym(library, "StartMainForm");
    if (!start) {
        fprintf(stderr, "viewerhost: %s\n", argc > 1 ? dlerror() : "no library given");
        return 1;
    }
    for (int i = 2; i < argc; ++i) {
        start(0, NULL, "Lorvane CD", "", "3.0", "2004", argv[i]);
        printf("closed %s\n", argv[i]);
        fflush(stdout);
    }
    return 0;
}
