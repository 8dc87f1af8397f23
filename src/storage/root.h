#pragma once
#include <string_view>
#include <vector>
#include "engine/data/fields.h"
#include "engine/object/object.h"

// One of the records that the save consists of, under its name there.
struct RootRecord {
  std::string_view name;
  const void* type;  // &kRootType of the record's class
  engine::Own<engine::Object> record;
  const engine::Fields* fields;
};
template <class T>
inline constexpr char kRootType = 0;
void Clear(const RootRecord&);  // as Clear does with its record

// Compiled beside each root record, since one file with all of them would take long.
template <class T>
RootRecord NewRoot();

// All of them, new, in the order in which the save names them.
std::vector<RootRecord> NewRoots();

// Members without a root are skipped. False: it had none of them.
bool ReadRoots(std::vector<RootRecord>&, engine::JsonReader&);
void WriteRoots(const std::vector<RootRecord>&, engine::JsonWriter&);
