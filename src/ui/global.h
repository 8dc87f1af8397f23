#pragma once

namespace Global {
void OpenAppStore();  // the game's own page
}
