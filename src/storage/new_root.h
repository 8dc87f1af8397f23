#pragma once
#include "engine/data/type_name.h"
#include "storage/record.h"
#include "storage/root.h"

template <class T>
RootRecord NewRoot() {
  return {engine::detail::TypeName<T>(), &kRootType<T>, engine::New<T>(), &engine::FieldsOf<T>()};
}
