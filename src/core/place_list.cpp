#include "core/place_list.h"

#include "engine/object/log.h"

namespace {
struct Known {
  std::vector<const PlaceListBase*> lists;
  std::vector<std::string> faults;
};
Known& All() {
  static auto* known = new Known;
  return *known;
}
}  // namespace

size_t PlaceListBase::Take(std::string_view name) {
  auto& known = All();
  if (!std::ranges::count(known.lists, this)) known.lists.push_back(this);
  auto place = std::ranges::find(names_, name);
  if (place == names_.end()) place = std::ranges::find(names_, kOthers);
  const bool unknown = place == names_.end();
  if (!unknown && !std::ranges::count(taken_, name)) return taken_.emplace_back(name), size_t(place - names_.begin());
  Report(std::string(what_) + (unknown ? ": the list doesn't know " : ": two are called ") + std::string(name));
  return names_.size();
}
void PlaceListBase::Report(std::string fault) {
  engine::LogFault(fault);
  All().faults.push_back(std::move(fault));
}

std::vector<std::string> PlaceListBase::Faults() {
  auto faults = All().faults;
  for (auto* list : All().lists)
    for (auto name : list->names_)
      if (name != kOthers && !std::ranges::count(list->taken_, name))
        faults.push_back(std::string(list->what_) + ": nobody fills " + std::string(name));
  return faults;
}
