#pragma once
#include <functional>

// Runs `work` on the thread that reads files, and after it `then` on the main thread, in a later frame. Both run in the
// order of the calls.
void RunOnReadThread(std::function<void()> work, std::function<void()> then);
// The same on a separate thread for writing, so that loading an asset never waits for a download.
void RunOnWriteThread(std::function<void()> work, std::function<void()> then);
