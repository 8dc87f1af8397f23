#pragma once
#include <string>
#include "core/item_data.h"
#include "core/reserved/object_pool.h"
#include "engine/scene/node.h"

// Lends something from a pool for the time of one call. Whoever wants to keep it takes a copy.
namespace PoolUtils {

template <class T, class F>
void GetClass(F use) {  // as the last one left it
  auto lent = ObjectPool::Get<T>().Alloc();
  use(*lent);
  ObjectPool::Get<T>().Free(std::move(lent));
}
template <class T, class F>
void GetList(F use) {  // an empty one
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

// Items by their ids and counts, which are as many.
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
