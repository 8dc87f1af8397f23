#pragma once
#include <memory>
#include "engine/object/task.h"

// What a subsystem takes part in is what it derives from.
struct IInitable {
  virtual ~IInitable() = default;
  virtual void Init() {}     // when it is registered, before anybody can reach it
  virtual void Release() {}  // at the end, in reverse order
};
struct IStart {
  virtual ~IStart() = default;
  virtual void Start() = 0;  // once all are registered
};
struct IUpdatable {
  virtual ~IUpdatable() = default;
  virtual void Update(float deltaTime) = 0;
};
struct ILateUpdatable {
  virtual ~ILateUpdatable() = default;
  virtual void LateUpdate(float deltaTime) = 0;
};
struct IFixedUpdatable {
  virtual ~IFixedUpdatable() = default;
  virtual void FixedUpdate(float deltaTime) = 0;
};
struct IOnApplicationPause {
  virtual ~IOnApplicationPause() = default;
  virtual void OnApplicationPause(bool pauseStatus) = 0;
};
struct IRecyclable {
  virtual ~IRecyclable() = default;
  virtual void Recycle() = 0;
  virtual void Reuse() = 0;
};

// A service that lives as long as its registry.
class SubSystem : public engine::Object {
 public:
  bool destory = false;  // released

 protected:
  // The whole time, then whether this is still in service.
  engine::Task<bool> DelayCareDestory(int millisecondsDelay);
};

// A subsystem that everybody reaches as T::Instance(). Twins share what they do in a class without an instance, the
// base:
//   class PassController : public SubSystem { … };
//   class GoldenPass2Controller : public GlobalSystem<GoldenPass2Controller, PassController> {};
template <class T, class Base = SubSystem>
class GlobalSystem : public Base {
 public:
  using Base::Base;
  // None before it is registered. The last one stays reachable after its release.
  static engine::Ref<T> Instance() { return instance_.get(); }

 private:
  friend class SubSystemManager;
  static inline std::shared_ptr<T> instance_;
};
