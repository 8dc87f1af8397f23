#include "storage/root.h"

#include "storage/record.h"

struct StorageASMR;
struct StorageActivity;
struct StorageCommon;
struct StorageCurrency;
struct StorageDecoration;
struct StorageFindFriend;
struct StorageGlobal;
struct StorageLineDianDian;
struct StorageLittleGame;
struct StorageMakeUp;
struct StorageMakeover;
struct StorageMiniCooking;
struct StorageOneLine;
struct StoragePipe;
struct StoragePlot;
struct StorageScrew;
struct StorageScrewActivity;
struct StorageScrewShop;
struct StorageTMatch;
struct StorageTaken;
struct StorageTeam;
struct StorageUnseen;

namespace {
template <class... Record>
std::vector<RootRecord> NewRootsOf() {
  std::vector<RootRecord> roots;
  roots.reserve(sizeof...(Record));
  (roots.push_back(NewRoot<Record>()), ...);
  return roots;
}
}  // namespace

std::vector<RootRecord> NewRoots() {
  return NewRootsOf<StorageCommon, StorageGlobal, StorageDecoration, StorageActivity, StorageCurrency, StorageTMatch,
                    StorageTeam, StorageMakeover, StorageASMR, StorageOneLine, StorageFindFriend, StorageLittleGame,
                    StoragePipe, StorageLineDianDian, StorageMakeUp, StorageMiniCooking, StoragePlot, StorageScrew,
                    StorageScrewActivity, StorageScrewShop, StorageUnseen, StorageTaken>();
}

void Clear(const RootRecord& root) {
  for (auto& f : *root.fields) f.codec->clear(reinterpret_cast<char*>(root.record.get()) + f.offset);
}

bool ReadRoots(std::vector<RootRecord>& roots, engine::JsonReader& in) {
  if (!in.BeginObject()) return false;
  bool any = false;
  std::string_view name;
  while (in.NextMember(name)) {
    auto root = std::ranges::find(roots, name, &RootRecord::name);
    if (root == roots.end() || in.Next() != engine::JsonKind::Object) {
      in.Skip();
      continue;
    }
    engine::ReadFields(root->record.get(), *root->fields, in);
    any = true;
  }
  return any;
}

void WriteRoots(const std::vector<RootRecord>& roots, engine::JsonWriter& out) {
  out.BeginObject();
  for (auto& root : roots) {
    out.Key(root.name);
    engine::WriteFields(root.record.get(), *root.fields, out);
  }
  out.EndObject();
}
