#pragma once
#include <string>
#include "core/item_data.h"
#include "core/reserved/object_pool.h"
#include "engine/scene/node.h"

// Lend a pooled object for the duration of one call. Copy whatever you need for longer.
namespace PoolUtils {

template <class T, class F>
void GetClass(F use) {  // in the state in which it was last returned
  auto lent = ObjectPool::Get<T>().Alloc();
  use(*lent);
  ObjectPool::Get<T>().Free(std::move(lent));
}
template <class T, class F>
void GetList(F use) {  // always empty at first
  GetClass<std::vector<T>>([&](std::vector<T>& list) {
    list.clear();
    use(list);
  });
}
template <class F>
void GetIntList(F use) {
  GetList<int32_t>(use);
}
template <class F>
void GetUlongList(F use) {
  GetList<uint64_t>(use);
}
template <class F>
void GetStringList(F use) {
  GetList<std::string>(use);
}
template <class F>
void GetTransformList(F use) {
  GetList<engine::Ref<engine::Node>>(use);
}

// Combines ids and counts into items. Both lists must have the same length.
template <class F>
void GetItemList(const std::vector<int32_t>& ids, const std::vector<int32_t>& counts, F use) {
  GetList<ItemData>([&](std::vector<ItemData>& items) {
    for (size_t i = 0; i < ids.size(); ++i) items.push_back({ids[i], counts.at(i)});
    use(items);
  });
}
template <class F>
void GetItemList(int32_t id, int32_t count, F use) {
  GetItemList(std::vector{id}, std::vector{count}, use);
}

}  // namespace PoolUtils
