#pragma once
#include <string>
#include "engine/object/callback.h"
#include "engine/object/task.h"

// Shows a film of the maker's own over the game, on a page that the player can close. Phones have one.
class AdPage : public engine::Object {
 public:
  struct Film {
    std::string file;                 // on the device
    float seconds = 0;                // until it has been seen
    std::string viewLink, clickLink;  // what the page tells when it opens, and when it is tapped
    bool muted = false;
  };
  // True: it was seen to the end. Holds engine::Covered() while it shows, else it counts as closed after ten seconds.
  virtual engine::Task<bool> Play(Film film) = 0;
  engine::Callback<void()> clicked;  // the player wants to know more
};
