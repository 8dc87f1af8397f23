#pragma once
#include <memory>
#include "engine/object/task.h"

// A subsystem derives from the interfaces below for everything that it takes part in.
struct IInitable {
  virtual ~IInitable() = default;
  virtual void Init() {}     // called on registration, before Instance() returns it
  virtual void Release() {}  // called at the end, in reverse order
};
struct IStart {
  virtual ~IStart() = default;
  virtual void Start() = 0;  // called once all subsystems are registered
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

// Base class of all subsystems. A SubSystemManager creates and releases them.
class SubSystem : public engine::Object {
 public:
  bool destory = false;  // true after the release

 protected:
  // Waits for the whole delay, then returns true if this subsystem hasn't been released.
  engine::Task<bool> DelayCareDestory(int millisecondsDelay);
};

// A subsystem that is reached as T::Instance(). Subsystems that share their code derive from a common base without an
// instance:
//   class PassController : public SubSystem { … };
//   class GoldenPass2Controller : public GlobalSystem<GoldenPass2Controller, PassController> {};
template <class T, class Base = SubSystem>
class GlobalSystem : public Base {
 public:
  using Base::Base;
  // Null until it is registered. After its release, the object stays reachable.
  static engine::Ref<T> Instance() { return instance_.get(); }

 private:
  friend class SubSystemManager;
  static inline std::shared_ptr<T> instance_;
};
