#pragma once
#include <vector>
#include "core/sub_system.h"

// What moves about in the home world by itself: its walkers, cars and bikes.
class IDecrationable {
 public:
  virtual ~IDecrationable() = default;
  virtual void Create() = 0;
  virtual void Clear() = 0;
  virtual void Update(float deltaTime) = 0;
  virtual void UnloadGraphic() = 0;
  virtual void ShowGraphic(bool isShow) = 0;
};

// The list of them, which the home world goes through.
class DecorationSubSystem : public GlobalSystem<DecorationSubSystem>, public IInitable {
 public:
  void Init() override {}
  void Release() override;
  void RegisterDecoSystem(IDecrationable* system);  // once, however often it is asked
  void UnRegisterDecoSystem(IDecrationable* system) { std::erase(decoSystemList_, system); }
  const std::vector<IDecrationable*>& DecoSystemList() const { return decoSystemList_; }

 private:
  std::vector<IDecrationable*> decoSystemList_;
};
