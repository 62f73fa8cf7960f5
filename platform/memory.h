#pragma once

// Lets the memory of deleted pictures go back to the system at once. Without this every thread that
// loads pages keeps some 60 MB of it. Called first in main.
void returnDeletedPictures();
