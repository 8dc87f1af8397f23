#pragma once
#include <cstdint>
#include <list>
#include <stdexcept>
#include <variant>
#include <vector>
#include "core/reserved/collections.h"
#include "core/reserved/thread_safe_random.h"

// Common list operations under descriptive names.

// Uses a list as a stack whose top is the end, or as a queue whose head is the beginning.
namespace ListExtension {

template <class T>
const T& StackPeek(const std::vector<T>& list) {
  if (list.empty()) throw std::logic_error("The Stack is empty.");
  return list.back();
}
template <class T>
const T& QueuePeek(const std::vector<T>& list) {
  if (list.empty()) throw std::logic_error("The Queue is empty.");
  return list.front();
}
template <class T>
void Push(std::vector<T>& list, T item) {
  list.push_back(std::move(item));
}
template <class T>
void Enqueue(std::vector<T>& list, T item) {
  list.push_back(std::move(item));
}
template <class T>
T Pop(std::vector<T>& list) {
  T item = StackPeek(list);
  list.pop_back();
  return item;
}
template <class T>
T Dequeue(std::vector<T>& list) {
  T item = QueuePeek(list);
  list.erase(list.begin());
  return item;
}

}  // namespace ListExtension

namespace Ombrel::ListExtensions {
template <class T, class List>
std::vector<T>& Append(std::vector<T>& list, const List& more) {
  list.insert(list.end(), std::begin(more), std::end(more));
  return list;
}
}  // namespace Ombrel::ListExtensions

namespace LinkedListExtensions {
template <class T, class F>
void RemoveAll(std::list<T>& list, F fits) {
  list.remove_if(fits);
}
}  // namespace LinkedListExtensions

// These leave the given list unchanged.
namespace ArrayExtensions {

template <class T, class List>
std::vector<T> AppendEnumerable(std::vector<T> array, const List& more) {
  return Ombrel::ListExtensions::Append(array, more);
}
template <class T>
std::vector<T> Append(std::vector<T> array, T item) {
  array.push_back(std::move(item));
  return array;
}
template <class T>
T GetWithDefault(const std::vector<T>& array, int32_t index, T otherwise = {}) {
  return index >= 0 && size_t(index) < array.size() ? array[size_t(index)] : otherwise;
}

}  // namespace ArrayExtensions

namespace Utils {

template <class T>
std::vector<T> ArrayAdd(std::vector<T> array, T item) {
  return ArrayExtensions::Append(std::move(array), std::move(item));
}
template <class T, class F>
int32_t ArrayFindIndex(const std::vector<T>& array, F fits) {  // -1 if there is none
  return IEnumerableExtensions::IndexOfEx(array, fits);
}
template <class T, class F>
T ArrayFind(const std::vector<T>& array, F fits) {
  return ArrayExtensions::GetWithDefault(array, ArrayFindIndex(array, fits));
}

}  // namespace Utils

namespace EngineExtension {
template <class T>
void RandomShuffle(std::vector<T>& list) {  // may be called on any thread
  ThreadSafeRandom::ThisThreadsRandom().Shuffle(list);
}
}  // namespace EngineExtension

// The rows for a list view: either a list of values, or only a count, in which case every value is T().
template <class T>
class SimpleEnumerable {
 public:
  void SetData(std::vector<T> list) { data_ = std::move(list); }
  void SetData(int32_t size) { data_ = size; }
  int32_t Count() const {
    auto* list = std::get_if<std::vector<T>>(&data_);
    return list ? int32_t(list->size()) : std::get<int32_t>(data_);
  }
  T operator[](int32_t index) const {
    if (index < 0 || index >= Count()) throw std::out_of_range("there is no such row");
    auto* list = std::get_if<std::vector<T>>(&data_);
    return list ? (*list)[size_t(index)] : T();
  }

 private:
  std::variant<int32_t, std::vector<T>> data_ = 0;
};

template <class T1, class T2, class T3 = void>
struct GameTuple {
  T1 Item1;
  T2 Item2;
  T3 Item3;
};
template <class T1, class T2>
struct GameTuple<T1, T2, void> {
  T1 Item1;
  T2 Item2;
};
