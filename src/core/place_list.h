#pragma once
#include <algorithm>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

// Written into a list's order where all come that it doesn't name, sorted by their names.
constexpr std::string_view kOthers = "…";

// The part that all types of PlaceList share: the names, and the checks.
class PlaceListBase {
 public:
  constexpr PlaceListBase(const char* what, std::span<const std::string_view> names) : names_(names), what_(what) {}
  PlaceListBase(const PlaceListBase&) = delete;
  // Returns the faults of all lists: unknown names, names that were filled twice, and names that nothing fills. Only
  // complete after main() has begun, and only if the whole game is linked.
  static std::vector<std::string> Faults();
  static void Report(std::string fault);  // for faults of other kinds of lists; may be called before main()

 protected:
  size_t Take(std::string_view name);  // returns its place, or names_.size() if it was refused
  std::span<const std::string_view> names_;

 private:
  const char* what_;
  std::vector<std::string> taken_;
};

// A list whose order is defined in one place, while features fill it from their own files. Only names whose place
// matters need to be in an order that has kOthers.
//
//   constexpr std::string_view kSteps[] = {"Heads", "DayChange"};
//   constinit PlaceList<void (*)()> steps{"launch step", kSteps};
//   bool RegisterLaunchStep(std::string_view name, void (*step)()) { return steps.Fill(name, step); }
//
// It must be constinit, because the features' files may be initialised before the one that defines the list.
template <class T>
class PlaceList : public PlaceListBase {
 public:
  struct Filled {
    size_t place;
    std::string name;
    T value;
  };
  using PlaceListBase::PlaceListBase;
  // Always returns true, even if the name is refused, so that Fill(…) && Fill(…) continues with the next one.
  bool Fill(std::string_view name, T value) {
    if (const size_t place = Take(name); place < names_.size()) {
      auto* filled = new Filled{place, std::string(name), std::move(value)};
      auto order = [](auto* one) { return std::tie(one->place, one->name); };
      all_.insert(std::ranges::lower_bound(all_, order(filled), {}, order), filled);
    }
    return true;
  }
  const T* Find(std::string_view name) const {  // null: nothing has filled this name
    auto found = std::ranges::find(all_, name, &Filled::name);
    return found == all_.end() ? nullptr : &(*found)->value;
  }
  auto begin() const { return all_.begin(); }  // the filled places in order:   for (auto* step : steps)
  auto end() const { return all_.end(); }

 private:
  std::vector<const Filled*> all_;  // never freed
};
