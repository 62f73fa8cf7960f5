#pragma once

#include <QByteArray>
#include <QImage>

// The bookshelves that an album CD can show, from 1 to 5: ten pictures in one file, each after its
// length and type.
constexpr int ShelfStyles = 5;
QByteArray shelfStyle(int number);

QImage shelfPanel(); // behind a shelf that has no background
