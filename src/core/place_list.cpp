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
  const auto place = size_t(std::ranges::find(names_, name) - names_.begin());
  const bool unknown = place == names_.size();
  if (!unknown && !std::ranges::count(taken_, place)) return taken_.push_back(place), place;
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
    for (size_t place = 0; place < list->names_.size(); ++place)
      if (!std::ranges::count(list->taken_, place))
        faults.push_back(std::string(list->what_) + ": nobody fills " + std::string(list->names_[place]));
  return faults;
}
