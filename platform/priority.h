#pragma once

// From now on the calling thread gives way to the others.
void runInBackground();
