#pragma once
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>
#include "core/sub_system.h"
#include "engine/data/type_name.h"

// Subsystems in named groups. They start and update in the order of their registration. Each call is guarded, so that
// an exception in one doesn't affect those after it. A mode with its own subsystems holds a manager as
// Own<SubSystemManager>, and may release and drop it even during one of its updates.
class SubSystemManager : public engine::Object {
 public:
  bool AddGroup(std::string_view name);  // false: the name is taken

  // Creates and initialises the subsystem, then makes it available through Instance(). Without a group name, it joins
  // the group that was used last. Returns null if there is no group yet.
  template <class T>
  engine::Ref<T> AddSubSystem(std::string_view groupName = "") {
    size_t group = FindGroup(groupName);
    if (group == kNoGroup) return nullptr;
    if constexpr (requires { T::Instance(); })
      static_assert(std::is_same_v<decltype(T::Instance()), engine::Ref<T>>,
                    "It would take over the Instance() of the class that it derives from: see GlobalSystem.");
    std::shared_ptr<T> made(new T, [](T* object) { engine::Retire(object); });
    if constexpr (std::is_base_of_v<IInitable, T>) made->Init();
    if constexpr (requires { T::instance_; }) T::instance_ = made;
    constexpr std::string_view name = engine::detail::TypeName<T>();
    Entry entry{made, name, nullptr, nullptr};
    if constexpr (std::is_base_of_v<IInitable, T>) entry.initable = made.get();
    if constexpr (std::is_base_of_v<IStart, T>) entry.start = made.get();
    File(group, std::move(entry));
    if constexpr (std::is_base_of_v<IUpdatable, T>) updateList_.push_back({made.get(), name});
    if constexpr (std::is_base_of_v<ILateUpdatable, T>) lateUpdateList_.push_back({made.get(), name});
    if constexpr (std::is_base_of_v<IFixedUpdatable, T>) fixedUpdateList_.push_back({made.get(), name});
    if constexpr (std::is_base_of_v<IOnApplicationPause, T>) appPauseList_.push_back({made.get(), name});
    return made.get();
  }

  void Init() {}
  void Start();
  void Update(float deltaTime);
  void LateUpdate(float deltaTime);
  void FixedUpdate(float deltaTime);
  void OnApplicationPause(bool pauseStatus);
  void Release();

 private:
  static constexpr size_t kNoGroup = size_t(-1);
  struct Entry {
    std::shared_ptr<SubSystem> system;
    std::string_view name;  // class name, for the log
    IInitable* initable;
    IStart* start;
  };
  struct Group {
    std::string name;
    std::vector<Entry> subSystems;
  };
  template <class I>
  struct Member {
    I* object;
    std::string_view name;
  };
  template <class I>
  using Pass = std::vector<Member<I>>;
  size_t FindGroup(std::string_view name);
  void File(size_t group, Entry entry);
  template <class I, class... A>
  void Run(const Pass<I>& pass, void (I::*call)(A...), A... arguments);

  std::vector<Group> groups_;
  size_t currentGroup_ = kNoGroup;
  int releases_ = 0;  // lets a running pass notice that its subsystems were released
  Pass<IUpdatable> updateList_;
  Pass<ILateUpdatable> lateUpdateList_;
  Pass<IFixedUpdatable> fixedUpdateList_;
  Pass<IOnApplicationPause> appPauseList_;
};
