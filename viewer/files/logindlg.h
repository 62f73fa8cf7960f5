#pragma once

#include <QString>

struct Login {
    QString name; // empty: the user gave up
    QString password;
};

// Asks for the user's name and password on a web server. GUI thread.
Login askLogin(const QString &server);
