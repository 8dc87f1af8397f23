/*
 * Parses the schema and then the JSON with one parser, and reads the finished buffer back as a
 * plan, which is dropped, to reject a level with a fault.
 */
#include "screw_level.h"

#include <flatbuffers/idl.h>

#include <stdexcept>

#include "level_schema.h"
#include "modes/screw/rules/level.h"

std::string MakeScrewLevel(const std::string& json) {
  flatbuffers::Parser parser;
  if (!parser.Parse(kLevelSchema) || !parser.Parse(json.c_str())) throw std::runtime_error(parser.error_);
  std::string bytes(reinterpret_cast<const char*>(parser.builder_.GetBufferPointer()), parser.builder_.GetSize());
  ScrewPlan plan;
  if (auto fault = ReadScrewPlan(bytes, plan); !fault.empty()) throw std::runtime_error(fault);
  return bytes;
}
