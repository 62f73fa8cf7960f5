#pragma once

#include "Kernel/capplication.h"

#include <memory>

void beforeApplication();
void afterApplication();

// Makes a program's application object as all programs need it: text sizes, pictures of today's
// cameras, plugins beside the program, and an end of the session that closes the main window in
// place of killing the program. Where the data folder is not that of the program, setAppFolder
// comes first.
template<class Application = CApplication>
std::unique_ptr<Application> startProgram(int &argc, char **argv)
{
    beforeApplication();
    auto application = std::make_unique<Application>(argc, argv);
    afterApplication();
    return application;
}
