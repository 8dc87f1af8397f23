#pragma once
#include <algorithm>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// What all lists of places share: their names, and what is wrong with them.
class PlaceListBase {
 public:
  constexpr PlaceListBase(const char* what, std::span<const std::string_view> names) : names_(names), what_(what) {}
  PlaceListBase(const PlaceListBase&) = delete;
  // Of all lists: names that they don't know, places that two want, and places that nobody fills. Complete once main
  // has begun, and only where the whole game is linked.
  static std::vector<std::string> Faults();
  static void Report(std::string fault);  // of a list of another kind, also before main

 protected:
  size_t Take(std::string_view name);  // its place; as many as there are: refused, and told
  std::span<const std::string_view> names_;

 private:
  const char* what_;
  std::vector<size_t> taken_;
};

// A list whose order stands in one place, while features fill it from their own files:
//
//   constexpr std::string_view kSteps[] = {"Heads", "DayChange"};
//   constinit PlaceList<void (*)()> steps{"launch step", kSteps};
//   bool RegisterLaunchStep(std::string_view name, void (*step)()) { return steps.Fill(name, step); }
//
// Constinit, since those files may begin before the list's own.
template <class T>
class PlaceList : public PlaceListBase {
 public:
  struct Filled {
    size_t place;
    std::string_view name;
    T value;
  };
  using PlaceListBase::PlaceListBase;
  // Always true: one that is refused doesn't keep away those that follow it in Fill(…) && Fill(…).
  bool Fill(std::string_view name, T value) {
    if (const size_t place = Take(name); place < names_.size())
      all_.insert(std::ranges::lower_bound(all_, place, {}, &Filled::place),
                  new Filled{place, names_[place], std::move(value)});
    return true;
  }
  const T* Find(std::string_view name) const {  // none: nobody has filled it
    auto found = std::ranges::find(all_, name, &Filled::name);
    return found == all_.end() ? nullptr : &(*found)->value;
  }
  auto begin() const { return all_.begin(); }  // what is filled, in the list's order:   for (auto* step : steps)
  auto end() const { return all_.end(); }

 private:
  std::vector<const Filled*> all_;  // they stay as long as the game
};
