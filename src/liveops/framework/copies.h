#pragma once
#include <map>
#include <memory>
#include <string>
#include "ui/view_system.h"

// For live events that differ only in names, pictures and numbers: one class for each role, and one row for each event.
// The rows are a constant array, and name what belongs to their event:
//   struct ExchangeCopy {
//     const char* name;
//     std::string ViewName(std::string_view role) const { return std::string(name).append(role); }
//     std::string Folder() const { return "Activities/" + std::string(name); }
//   };
//   inline constexpr ExchangeCopy kExchanges[] = {{"Cattery"}, {"CASD"}};
// A window declares its role and its template, and calls CopyOf to find out which event it shows:
//   class ExchangeMainView : public EventPopup {
//    public:
//     static constexpr char kRole[] = "MainView", kFile[] = "Main";
//    private:
//     const ExchangeCopy& Copy() const { return CopyOf<ExchangeCopy>(*this); }
//   };
//   static const bool registered = RegisterCopyViews<ExchangeMainView>(kExchanges);
//   UIViewSystem::Instance()->Open(CopyView<ExchangeMainView>(copy));

struct CopyKind : ViewKind {
  CopyKind(const ViewKind& kind, const void* row, std::string name, std::string address)
      : ViewKind(kind), copy(row), itsName(std::move(name)), itsAddress(std::move(address)) {
    this->name = itsName;
    this->address = itsAddress.c_str();
  }
  CopyKind(const CopyKind&) = delete;
  const void* copy;
  std::string itsName, itsAddress;
};

// Returns the kind of the window that plays the role of V for this event. With an empty kFile, the view is added to a
// node of another window.
template <class V, class Copy>
const CopyKind& CopyView(const Copy& copy) {
  static auto* kinds = new std::map<const Copy*, std::unique_ptr<CopyKind>>;
  auto& kind = (*kinds)[&copy];
  if (!kind) {
    const std::string_view file = V::kFile;
    kind = std::make_unique<CopyKind>(kViewKind<V>, &copy, copy.ViewName(V::kRole),
                                      file.empty() ? "" : copy.Folder().append("/").append(file));
  }
  return *kind;
}
template <class V, class Copies>
bool RegisterCopyViews(const Copies& copies) {
  for (auto& copy : copies) RegisterView(CopyView<V>(copy));
  return true;
}
template <class Copy>
const Copy& CopyOf(const UIView& window) {
  return *static_cast<const Copy*>(static_cast<const CopyKind&>(window.Kind()).copy);
}

// Base class of the events themselves, with one object for each row. Of() finds the object by its row or by one of its
// windows:
//   class EndlessOffer : public EventOffer, public OfCopy<EndlessOffer, EndlessCopy> { … };
//   EndlessOffer::Of(kEndlessCopies[1]).Open({});   or   EndlessOffer::Of(*this)
template <class Event, class CopyRow>
class OfCopy {
 public:
  static Event& Of(const CopyRow& copy) { return *All().at(&copy); }
  static Event& Of(const UIView& window) { return Of(CopyOf<CopyRow>(window)); }
  const CopyRow& Copy() const { return copy_; }

 protected:
  explicit OfCopy(const CopyRow& copy) : copy_(copy) { All()[&copy] = static_cast<Event*>(this); }

 private:
  static auto& All() {
    static auto* all = new std::map<const CopyRow*, Event*>;
    return *all;
  }
  const CopyRow& copy_;
};
