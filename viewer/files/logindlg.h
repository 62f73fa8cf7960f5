#pragma once

#include <QString>

struct Login {
    QString name; // empty: the user gave up
    QString password;

    bool operator==(const Login &) const = default;
};

// Asks for the user's name and password on a web server, which may have refused others. GUI thread.
Login askLogin(const QString &server, const Login &refused);
