#include "engine/object/object.h"

#include <string>
#include <vector>

#include "engine/object/missing_reference.h"
#include "engine/object/task.h"

namespace engine {
namespace detail {
namespace {
std::vector<uint32_t>& Slots() {
  static auto* slots = new std::vector<uint32_t>{~0u};
  return *slots;
}
std::vector<uint32_t>& FreeSlots() {
  static auto* free = new std::vector<uint32_t>;
  return *free;
}
constinit uint32_t noLife = ~0u;
}  // namespace

constinit uint32_t* serials = &noLife;
bool freeingRetired = false;

LifeId BeginLife() {
  auto& slots = Slots();
  auto& free = FreeSlots();
  if (free.empty()) {
    slots.push_back(1);
    serials = slots.data();
    return {uint32_t(slots.size() - 1), 1};
  }
  uint32_t slot = free.back();
  free.pop_back();
  return {slot, slots[slot]};
}
void EndLife(uint32_t slot) {
  ++serials[slot];
  FreeSlots().push_back(slot);
}
void ThrowMissing(const char* type) {
  std::string text = type;
  auto from = text.find("[T = ");
  throw MissingReference("nothing behind a reference to " +
                         (from == text.npos ? text : text.substr(from + 5, text.size() - from - 6)));
}
}  // namespace detail

namespace {
std::vector<Object*>& Dead() {
  static auto* dead = new std::vector<Object*>;
  return *dead;
}
}  // namespace

Object::~Object() {
  while (tasks_) tasks_->End();
  if (Alive()) detail::EndLife(life_.slot);
}
void Retire(Object* object) {
  if (object->Alive()) detail::EndLife(object->life_.slot);
  Dead().push_back(object);
  // During FreeRetired(), objects are usually retired by their owner's destructor. End the object's tasks now, because
  // their guards may use the owner, which is gone in a moment.
  while (detail::freeingRetired && object->tasks_) object->tasks_->End();
}
void FreeRetired() {
  TaskBase::EndStopped();
  while (!Dead().empty()) {
    auto dead = std::move(Dead());
    Dead().clear();
    for (Object* object : dead)
      while (object->tasks_) object->tasks_->End();
    detail::freeingRetired = true;
    for (Object* object : dead) delete object;
    detail::freeingRetired = false;
  }
}

}  // namespace engine
