#pragma once
#include <string>
#include "engine/object/callback.h"
#include "engine/object/task.h"

// Shows one of our own video ads over the game, on a page that the player can close. Only phones have a real one.
class AdPage : public engine::Object {
 public:
  struct Film {
    std::string file;                 // on the device
    float seconds = 0;                // viewing time until it counts as seen
    std::string viewLink, clickLink;  // addresses to call when the page opens, and when it is tapped
    bool muted = false;
  };
  // Returns true if the player watched for `seconds`. Must hold engine::CoveredByOtherApp() while the page shows,
  // otherwise it counts as closed after ten seconds. Links to an app's page in a store must open in the store's own
  // app, because nothing can be installed from within the page; all other links open in the page.
  virtual engine::Task<bool> Play(Film film) = 0;
  engine::Callback<void()> clicked;  // the player wants to know more about the ad
};
