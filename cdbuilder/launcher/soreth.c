/* What people start on an album CD: the program LorvaneCD, in this same process. */

#define _GNU_SOURCE
#include <dirent.h>
#include <fcntl.h>
#include <libgen.h>
#include <limits.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <strings.h>
#include <unistd.h>

static int isWanted(const struct dirent *entry)
{
    /* Only a part of the largest one is used. */
    return entry->d_name[0] != '.' && strncmp(entry->d_name, "libicudata", 10) != 0;
}

static int byName(const struct dirent **first, const struct dirent **second)
{
    return strcasecmp((*first)->d_name, (*second)->d_name);
}

/* Reads the libraries once through, in their order on the disc. Starting the program alone would
   have the drive jump between them, and take three times as long. */
static void readLibraries(const char *folder)
{
    static char buffer[1 << 18];
    struct dirent **entries;
    const int count = scandir(folder, &entries, isWanted, byName);
    for (int i = 0; i < count; ++i) {
        char path[PATH_MAX];
        snprintf(path, sizeof path, "%s/%s", folder, entries[i]->d_name);
        const int file = open(path, O_RDONLY | O_CLOEXEC);
        while (file >= 0 && read(file, buffer, sizeof buffer) > 0)
            continue;
        if (file >= 0)
            close(file);
        free(entries[i]);
    }
    if (count >= 0)
        free(entries);
}

int main(int argc, char *argv[])
{
    char self[PATH_MAX];
    const ssize_t length = readlink("/proc/self/exe", self, sizeof self - 1);
    if (length < 0) {
        perror(argv[0]);
        return 1;
    }
    self[length] = '\0';
    char libraries[PATH_MAX], program[PATH_MAX];
    const char *disc = dirname(self);
    if (snprintf(libraries, sizeof libraries, "%s/LorvaneCD/LorvaneCD/lib", disc) >= PATH_MAX
        || snprintf(program, sizeof program, "%s/LorvaneCD/LorvaneCD/LorvaneCD", disc) >= PATH_MAX)
        return 1;
    setenv("QT_QPA_PLATFORM", "xcb", 1); /* the only one on the disc */
    readLibraries(libraries);
    (void)argc;
    argv[0] = program;
    execv(program, argv);
    perror(program);
    return 1;
}
