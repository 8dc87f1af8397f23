/*
 * Reads, changes, searches and writes the JSON manifest that lists asset bundles by group. Parse
 * builds a VersionInfo, with ReadGroup filling each group's table of bundle names and entries;
 * ToJson writes the same members back. Groups are held by shared_ptr, so a group got from
 * GetVersionItemInfo is the manifest's own, and changes to it show there. Add keeps an entry that
 * is already known, whereas Refresh overwrites it. Pointers to entries point into the tables, so
 * they must not be kept while a table changes or goes.
 */
#include "assets/version_info.h"

#include "engine/data/fields.h"
#include "engine/data/text.h"
#include "engine/object/log.h"

using namespace engine;

namespace {

// Like WriteFields, but writes empty texts as null.
template <class T>
void WriteRecord(const T& record, JsonWriter& out) {
  out.BeginObject();
  for (auto& field : FieldsOf<T>()) {
    out.Key(field.name);
    const void* value = reinterpret_cast<const char*>(&record) + field.offset;
    // The address of the codec tells which fields are strings. The cast is valid only for those,
    // so this test has to come first.
    if (field.codec == &kCodec<std::string> && static_cast<const std::string*>(value)->empty())
      out.WriteNull();
    else
      field.codec->write(value, out);
  }
  out.EndObject();
}
// Parse and ReadGroup skip null members, so reading an empty text back leaves it at its default.
void WriteText(JsonWriter& out, const char* name, const std::string& text) {
  out.Key(name);
  text.empty() ? out.WriteNull() : out.Write(text);
}

// Never returns null: if the value can't be opened as an object, the result is a group with
// default values. ToJson and Clone use the groups without a check.
std::shared_ptr<VersionItemInfo> ReadGroup(JsonReader& in) {
  auto group = std::make_shared<VersionItemInfo>();
  std::string_view member;
  if (in.BeginObject())
    while (in.NextMember(member)) {
      if (in.Null()) continue;
      if (member == "AssetBundles" && in.Next() == JsonKind::Object) {
        in.BeginObject();
        while (in.NextMember(member)) {
          // Copied, because `member` is only a view and ReadFields moves the reader on.
          std::string name(member);
          AssetBundleInfo entry;
          ReadFields(&entry, FieldsOf<AssetBundleInfo>(), in);
          group->Refresh(name, entry);
        }
      } else if (member == "Version") {
        in.Read(group->Version);
      } else if (member == "UpdateWholeGroup") {
        in.Read(group->UpdateWholeGroup);
      } else {
        in.Skip();
      }
    }
  return group;
}

}  // namespace

// Both URLs start with this. With the Commit "abc", GetVersionFileUrl ends in
// "/android/abc/Version.10000.txt".
std::string ResPublicLibraryCommit::Base(bool release) const {
  return (release ? Res_Server_URL_Release : Res_Server_URL_Beta) + "/android/" + Commit;
}
std::string ResPublicLibraryCommit::GetResServerURL(bool release) const { return Base(release) + "/v10000_0_1"; }
std::string ResPublicLibraryCommit::GetVersionFileUrl(bool release) const {
  return Base(release) + "/Version.10000.txt";
}

void VersionItemInfo::Add(const std::string& name, const AssetBundleInfo& entry) {
  if (!AssetBundles.try_emplace(name, entry).second) Log("AssetBundle重名:" + name);
}
void VersionItemInfo::Refresh(const std::string& name, const AssetBundleInfo& entry) {
  AssetBundles.insert_or_assign(name, entry);
}
void VersionItemInfo::Refresh(const OrderedMap<std::string, AssetBundleInfo>& table) {
  AssetBundles = OrderedMap<std::string, AssetBundleInfo>(table);  // copy it, because it may be AssetBundles itself
}
const AssetBundleInfo* VersionItemInfo::Find(std::string_view name) const {
  auto at = AssetBundles.find(std::string(name));
  return at == AssetBundles.end() ? nullptr : &at->second;
}

namespace Asset {

std::shared_ptr<VersionInfo> VersionInfo::Parse(std::string json) {
  JsonReader in(std::move(json));
  if (in.Next() != JsonKind::Object) return nullptr;
  auto manifest = std::make_shared<VersionInfo>();
  std::string_view member;
  in.BeginObject();
  while (in.NextMember(member)) {
    if (in.Null()) continue;
    if (member == "Version") {
      in.Read(manifest->Version);
    } else if (member == "UniqueID") {
      in.Read(manifest->UniqueID);
    } else if (member == "EngineVersion") {
      in.Read(manifest->EngineVersion);
    } else if (member == "ResGroups" && in.Next() == JsonKind::Object) {
      in.BeginObject();
      while (in.NextMember(member)) {
        std::string name(member);
        manifest->ResGroups.insert_or_assign(name, ReadGroup(in));
      }
    } else if (member == "ResPublicLibraryCommits" && in.Next() == JsonKind::Array) {
      manifest->ResPublicLibraryCommits = ReadRows<ResPublicLibraryCommit>(in);
    } else {
      in.Skip();
    }
  }
  // Errors are checked once, at the end, so a manifest that was partly filled before the error is
  // dropped as a whole.
  return in.Error().empty() ? manifest : nullptr;
}

std::string VersionInfo::ToJson() const {
  JsonWriter out;
  out.BeginObject();
  WriteText(out, "Version", Version);
  out.Key("ResGroups");
  out.BeginObject();
  for (auto& [name, group] : ResGroups) {
    out.Key(name);
    out.BeginObject();
    out.Key("AssetBundles");
    out.BeginObject();
    for (auto& [bundle, entry] : group->AssetBundles) {
      out.Key(bundle);
      WriteRecord(entry, out);
    }
    out.EndObject();
    WriteText(out, "Version", group->Version);
    out.Key("UpdateWholeGroup");
    out.Write(group->UpdateWholeGroup);
    out.EndObject();
  }
  out.EndObject();
  WriteText(out, "UniqueID", UniqueID);
  WriteText(out, "EngineVersion", EngineVersion);
  out.Key("ResPublicLibraryCommits");
  out.BeginArray();
  for (auto& commit : ResPublicLibraryCommits) WriteRecord(commit, out);
  out.EndArray();
  out.EndObject();
  return std::string(out.Text());
}

void VersionInfo::Add(const std::string& key, std::shared_ptr<VersionItemInfo> group) {
  if (!ResGroups.try_emplace(key, std::move(group)).second) Log("资源组重名:" + key);
}
// Merges into a known group: with a and b known and b and c given, a stays, b is replaced and c is
// added. The known group keeps its own Version and UpdateWholeGroup. An unknown key gets a copy,
// so later changes to the caller's group don't reach the manifest.
void VersionInfo::Refresh(const std::string& key, const VersionItemInfo& group) {
  auto known = GetVersionItemInfo(key);
  if (!known) return void(ResGroups.insert_or_assign(key, std::make_shared<VersionItemInfo>(group)));
  // Otherwise the loop would write to the very table that it walks through.
  if (known.get() == &group) return;
  for (auto& [name, entry] : group.AssetBundles) known->Refresh(name, entry);
}
std::shared_ptr<VersionItemInfo> VersionInfo::GetVersionItemInfo(std::string_view key) const {
  auto at = ResGroups.find(std::string(key));
  return at == ResGroups.end() ? nullptr : at->second;
}
std::vector<std::string> VersionInfo::GetAssetBundlesByKey(std::string_view key) const {
  std::vector<std::string> names;
  if (auto group = GetVersionItemInfo(key))
    for (auto& [name, entry] : group->AssetBundles) names.push_back(name);
  return names;
}
std::string VersionInfo::GetAssetBundleByKeyAndName(std::string_view key, std::string_view name) const {
  auto group = GetVersionItemInfo(key);
  auto* entry = group ? group->Find(name) : nullptr;
  return entry ? entry->AssetBundleName : "";
}
// `wanted` only names the caller in the log: "error" means an unknown group or an empty name,
// "error2" an unknown bundle. The entry outlives the local `group`, because ResGroups holds the
// group, too.
const AssetBundleInfo* VersionInfo::Find(std::string_view key, std::string_view name, const char* wanted) const {
  auto group = GetVersionItemInfo(key);
  if (!group || name.empty()) return Log(Format("{0} error:{1}->{2}", wanted, key, name)), nullptr;
  auto* entry = group->Find(name);
  if (!entry) Log(Format("{0} error2:{1}->{2}", wanted, key, name));
  return entry;
}
std::string VersionInfo::GetAssetBundleHash(std::string_view key, std::string_view name) const {
  auto* entry = Find(key, name, "GetAssetBundleHash");
  return entry ? entry->HashString : "";
}
std::string VersionInfo::GetAssetBundleMd5(std::string_view key, std::string_view name) const {
  auto* entry = Find(key, name, "GetAssetBundleMd5");
  return entry ? entry->Md5 : "";
}
const AssetBundleInfo* VersionInfo::Find(std::string_view name) const {
  // Groups are searched in their order, and the first match wins if several know the name.
  for (auto& [key, group] : ResGroups)
    if (auto* entry = group->Find(name)) return entry;
  return nullptr;
}
bool VersionInfo::GetAssetBundleFromOutside(std::string_view name) const {
  auto* entry = Find(name);
  return entry && entry->FromOutside;
}
std::string VersionInfo::GetAssetBundleNameOutside(std::string_view name) const {
  if (auto* entry = Find(name)) return entry->AssetBundleNameOutside;
  Log(Format("can not find : {0} in GetAssetBundleNameOutside", name));
  return "";
}
std::shared_ptr<VersionInfo> VersionInfo::Clone() const {
  auto copy = std::make_shared<VersionInfo>(*this);
  // Copying a VersionInfo copies just the pointers to its groups. Each is replaced here by one to
  // a new copy, or else changes to the clone's groups would reach this manifest. No group may be
  // null.
  for (auto at = copy->ResGroups.begin(); at != copy->ResGroups.end(); ++at)
    at.value() = std::make_shared<VersionItemInfo>(*at->second);
  return copy;
}

}  // namespace Asset
