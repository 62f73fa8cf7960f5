/* What people start on an album CD: the program LorvaneCD, in this same process. */

#define _GNU_SOURCE
#include <dirent.h>
#include <errno.h>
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
    /* Most starts do without these, and with a small part of the largest library. */
    static const char *const others[] = {"licences", "libemf2svg", "libuemf", "libicudata"};
    for (size_t i = 0; i < sizeof others / sizeof *others; ++i) {
        if (strncmp(entry->d_name, others[i], strlen(others[i])) == 0)
            return 0;
    }
    return entry->d_name[0] != '.';
}

static int byName(const struct dirent **first, const struct dirent **second)
{
    return strcasecmp((*first)->d_name, (*second)->d_name);
}

/* Reads the program's files once through, in their order on the disc. Starting the program alone
   would have the drive jump between them, and take three times as long. */
static void readFiles(const char *folder)
{
    static char buffer[1 << 18];
    struct dirent **entries;
    const int count = scandir(folder, &entries, isWanted, byName);
    for (int i = 0; i < count; ++i) {
        char path[PATH_MAX];
        snprintf(path, sizeof path, "%s/%s", folder, entries[i]->d_name);
        const int file = open(path, O_RDONLY | O_CLOEXEC);
        ssize_t size = 0;
        while (file >= 0 && (size = read(file, buffer, sizeof buffer)) > 0)
            continue;
        if (size < 0 && errno == EISDIR)
            readFiles(path);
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
    char folder[PATH_MAX], program[PATH_MAX];
    const char *disc = dirname(self);
    if (snprintf(folder, sizeof folder, "%s/LorvaneCD/LorvaneCD", disc) >= PATH_MAX
        || snprintf(program, sizeof program, "%s/LorvaneCD/LorvaneCD/LorvaneCD", disc) >= PATH_MAX)
        return 1;
    setenv("QT_QPA_PLATFORM", "xcb", 1); /* the only one on the disc */
    readFiles(folder);
    (void)argc;
    argv[0] = program;
    execv(program, argv);
    perror(program);
    return 1;
}
