#include <rapidjson/reader.h>
#include <rapidjson/writer.h>

#include <charconv>
#include <string>
#include <vector>

#include "engine/data/fields.h"
#include "tests/bench.h"

using namespace engine;
namespace rj = rapidjson;

namespace {

struct Item {
  int32_t Id = 0;
  std::string Name;
  int32_t ItemType = 0;
  float Scale = 0;
  std::vector<int32_t> Price;
  int64_t Until = 0;
};

// A table with many rows, like those of the game.
std::string Rows(int count) {
  JsonWriter out;
  out.BeginArray();
  for (int i = 0; i < count; ++i) {
    Item item{i, "item_" + std::to_string(i), i % 7, float(i) / 8, {i, i * 2, i * 3}, int64_t(i) << 33};
    WriteFields(&item, FieldsOf<Item>(), out);
  }
  out.EndArray();
  return std::string(out.Text());
}

// What a programmer would write by hand for this one class, on top of the bare library.
struct ByHand : rj::BaseReaderHandler<rj::UTF8<>, ByHand> {
  std::vector<Item> items;
  enum { Id, Name, ItemType, Scale, Price, Until } member = Id;
  bool Key(const char* key, rj::SizeType size, bool) {
    constexpr std::string_view kNames[] = {"Id", "Name", "ItemType", "Scale", "Price", "Until"};
    for (int i = 0; i < 6; ++i)
      if (kNames[i] == std::string_view(key, size)) member = decltype(member)(i);
    return true;
  }
  bool StartObject() { return items.emplace_back(), true; }
  bool String(const char* text, rj::SizeType size, bool) { return items.back().Name.assign(text, size), true; }
  bool Whole(int64_t v) {
    Item& item = items.back();
    switch (member) {
      case Id:
        item.Id = int32_t(v);
        break;
      case ItemType:
        item.ItemType = int32_t(v);
        break;
      case Scale:
        item.Scale = float(v);
        break;
      case Price:
        item.Price.push_back(int32_t(v));
        break;
      default:
        item.Until = v;
    }
    return true;
  }
  bool Int(int v) { return Whole(v); }
  bool Uint(unsigned v) { return Whole(v); }
  bool Int64(int64_t v) { return Whole(v); }
  bool Uint64(uint64_t v) { return Whole(int64_t(v)); }
  bool Double(double v) { return items.back().Scale = float(v), true; }
};

BENCH(
    row_read,
    .ours =
        [](int times) {
          static const std::string text = Rows(10000);
          for (int i = 0; i < times; i += 10000) {
            JsonReader in(text);
            UseResult(ReadRows<Item>(in));
          }
        },
    .bare =
        [](int times) {
          static const std::string text = Rows(10000);
          for (int i = 0; i < times; i += 10000) {
            std::string copy = text;
            rj::InsituStringStream stream(copy.data());
            rj::Reader reader;
            ByHand rows;
            reader.Parse<rj::kParseInsituFlag>(stream, rows);
            UseResult(rows.items);
          }
        },
    .mostRatio = 2, .times = 10000);

struct Hundred {
  int32_t a0 = 1, a1 = 22, a2 = 333, a3 = 4444, a4 = 55555, a5 = 6, a6 = 77, a7 = 888, a8 = 9999, a9 = 12345;
  int64_t b0 = 1700000000000, b1 = 2, b2 = 3, b3 = 4, b4 = 5;
  std::string c0 = "coins", c1 = "", c2 = "2026-01-01", c3 = "a longer text that doesn't fit inside";
  bool d0 = true;
};
constexpr int kRecords = 5000;  // 100,000 fields

std::string Written() {
  JsonWriter out;
  out.BeginArray();
  Hundred record;
  for (int i = 0; i < kRecords; ++i) WriteFields(&record, FieldsOf<Hundred>(), out);
  out.EndArray();
  return std::string(out.Text());
}

BENCH(
    fields_100000_written,
    .ours =
        [](int times) {
          for (int i = 0; i < times; ++i) UseResult(Written());
        },
    .bare =
        [](int times) {
          for (int i = 0; i < times; ++i) {
            rj::StringBuffer buffer;
            rj::Writer<rj::StringBuffer> out(buffer);
            Hundred r;
            auto text = [&](const char* name, const std::string& v) {
              out.Key(name);
              out.String(v.data(), rj::SizeType(v.size()));
            };
            auto whole = [&](const char* name, int64_t v) {
              out.Key(name);
              out.Int64(v);
            };
            out.StartArray();
            for (int k = 0; k < kRecords; ++k) {
              out.StartObject();
              whole("a0", r.a0), whole("a1", r.a1), whole("a2", r.a2), whole("a3", r.a3), whole("a4", r.a4);
              whole("a5", r.a5), whole("a6", r.a6), whole("a7", r.a7), whole("a8", r.a8), whole("a9", r.a9);
              whole("b0", r.b0), whole("b1", r.b1), whole("b2", r.b2), whole("b3", r.b3), whole("b4", r.b4);
              text("c0", r.c0), text("c1", r.c1), text("c2", r.c2), text("c3", r.c3);
              out.Key("d0"), out.Bool(r.d0);
              out.EndObject();
            }
            out.EndArray();
            UseResult(std::string(buffer.GetString(), buffer.GetSize()));
          }
        },
    .mostRatio = 1.5, .mostMs = 10, .times = 1);

BENCH(
    fields_100000_read,
    .ours =
        [](int times) {
          static const std::string text = Written();
          for (int i = 0; i < times; ++i) {
            JsonReader in(text);
            UseResult(ReadRows<Hundred>(in));
          }
        },
    .mostMs = 10, .times = 1);

}  // namespace
