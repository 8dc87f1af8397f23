#pragma once
#include <string_view>
#include <vector>
#include "engine/data/fields.h"
#include "engine/object/object.h"

// One of the top-level records of the save, with its name there.
struct RootRecord {
  std::string_view name;
  const void* type;  // &kRootType of the record's class
  engine::Own<engine::Object> record;
  const engine::Fields* fields;
};
template <class T>
inline constexpr char kRootType = 0;
void Clear(const RootRecord&);  // does the same as Clear(record) in record.h

// Instantiated in the .cpp file of each root record, because one file with all of them would take long to compile.
template <class T>
RootRecord NewRoot();

// Creates all root records, in the order of the save.
std::vector<RootRecord> NewRoots();

// Skips members that are no root record. Returns false if there was nothing else.
bool ReadRoots(std::vector<RootRecord>&, engine::JsonReader&);
void WriteRoots(const std::vector<RootRecord>&, engine::JsonWriter&);
