#pragma once
#include <functional>

// Runs work on the thread that reads files, and then what follows on the main thread, in a later frame. Both in the
// order in which they were asked for.
void ReadAside(std::function<void()> work, std::function<void()> then);
// The same on a thread that writes files, so that no asset waits for a download.
void WriteAside(std::function<void()> work, std::function<void()> then);
