#pragma once
#include <memory>
#include <vector>

// Pools of plain objects. Alloc returns objects in the state in which they were freed.
class IObjectPool {
 public:
  virtual ~IObjectPool() = default;
  virtual void Shrink() = 0;  // frees half of the unused objects
};

template <class T>
class ObjectPoolImp : public IObjectPool {
 public:
  std::unique_ptr<T> Alloc() {
    if (resting_.empty()) return std::make_unique<T>();
    auto object = std::move(resting_.back());
    resting_.pop_back();
    return object;
  }
  void Free(std::unique_ptr<T> object) {
    if (object) resting_.push_back(std::move(object));
  }
  void Shrink() override { resting_.resize(resting_.size() / 2); }
  size_t Resting() const { return resting_.size(); }

 private:
  std::vector<std::unique_ptr<T>> resting_;
};

class ObjectPool {
 public:
  template <class T>
  static ObjectPoolImp<T>& Get() {  // one per class
    static auto& pool = *[] {
      auto made = std::make_unique<ObjectPoolImp<T>>();
      auto* own = made.get();
      all_.push_back(std::move(made));
      return own;
    }();
    return pool;
  }
  static void Shrink() {
    for (auto& pool : all_) pool->Shrink();
  }

 private:
  static inline std::vector<std::unique_ptr<IObjectPool>> all_;
};
