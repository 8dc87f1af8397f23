#include "engine/files/bundle.h"

#include <zip.h>

#include <algorithm>

#include "engine/files/files.h"

namespace engine {
namespace {
constexpr zip_uint64_t kLargestAsset = 256 << 20;  // only damaged files claim to have larger ones

// When libzip opens its first archive, it determines which features archives may use. If another thread opens one at
// the same time, it finds that half done and fails. So only one thread may open archives at a time.
std::mutex opening;
std::string& Secret() {  // guarded by `opening`
  static std::string secret;
  return secret;
}
}  // namespace

void SetBundleSecret(std::string secret) {
  std::lock_guard one(opening);
  Secret() = std::move(secret);
}

std::shared_ptr<Bundle> Bundle::Take(void* opened) {
  auto* zip = static_cast<zip_t*>(opened);
  if (!zip) return nullptr;
  if (!Secret().empty()) zip_set_default_password(zip, Secret().c_str());
  auto bundle = std::make_shared<Bundle>();
  bundle->zip_ = zip;
  int length = 0;
  if (const char* comment = zip_get_archive_comment(zip, &length, ZIP_FL_ENC_GUESS))
    bundle->name_.assign(comment, size_t(length));
  for (zip_int64_t i = 0; i < zip_get_num_entries(zip, 0); ++i) {
    std::string_view file = zip_get_name(zip, zip_uint64_t(i), 0);
    auto dot = file.rfind('.');
    if (dot != file.npos)
      bundle->entries_.push_back({std::string(file.substr(0, dot)), std::string(file.substr(dot + 1))});
  }
  return bundle;
}
std::shared_ptr<Bundle> Bundle::Open(const std::string& path) {
  int error = 0;
  std::lock_guard one(opening);
  return Take(zip_open(path.c_str(), ZIP_RDONLY, &error));
}
std::shared_ptr<Bundle> Bundle::OpenMemory(std::string bytes) {
  zip_error_t error;
  std::lock_guard one(opening);
  auto keep = std::make_unique<std::string>(std::move(bytes));
  zip_source_t* source = zip_source_buffer_create(keep->data(), keep->size(), 0, &error);
  zip_t* zip = source ? zip_open_from_source(source, ZIP_RDONLY, &error) : nullptr;
  if (source && !zip) zip_source_free(source);
  auto bundle = Take(zip);
  if (bundle) bundle->kept_ = std::move(keep);
  return bundle;
}
Bundle::~Bundle() {
  if (zip_) zip_discard(static_cast<zip_t*>(zip_));
}

bool Bundle::Read(std::string_view name, std::string_view kind, std::string& bytes) const {
  std::lock_guard lock(mutex_);
  auto* zip = static_cast<zip_t*>(zip_);
  std::string file = std::string(name).append(".").append(kind);
  zip_stat_t info;
  if (zip_stat(zip, file.c_str(), 0, &info) != 0 || info.size > kLargestAsset) return false;
  // Only pixels and fonts are stored uncompressed. Checking their checksums would take longer than reading them, and
  // the digest of a whole bundle is checked when it is downloaded.
  bool plain = info.comp_method == ZIP_CM_STORE;
  zip_file_t* open = zip_fopen(zip, file.c_str(), plain ? ZIP_FL_COMPRESSED : 0);
  if (!open) return false;
  std::string read(info.size, '\0');
  zip_int64_t got = zip_fread(open, read.data(), info.size);
  bool fine = zip_fclose(open) == 0 && got == zip_int64_t(info.size);
  if (fine) bytes = std::move(read);
  return fine;
}

bool WriteBundle(const std::string& path, std::string_view bundleName, std::vector<BundleItem> items) {
  std::sort(items.begin(), items.end(),
            [](auto& a, auto& b) { return a.name != b.name ? a.name < b.name : a.kind < b.kind; });
  std::string beside = path + ".new";
  MakeFolder(path.substr(0, path.rfind('/')));
  int error = 0;
  zip_t* zip = nullptr;
  std::string secret;
  {
    std::lock_guard one(opening);
    zip = zip_open(beside.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &error);
    secret = Secret();
  }
  if (!zip) return false;
  for (auto& item : items) {
    zip_source_t* source = zip_source_buffer(zip, item.bytes.data(), item.bytes.size(), 0);
    zip_int64_t index = zip_file_add(zip, (item.name + "." + item.kind).c_str(), source, ZIP_FL_ENC_UTF_8);
    if (index < 0) return zip_source_free(source), zip_discard(zip), false;
    // Pixels are already compressed in their own way, and fonts hardly shrink.
    bool pixels = item.kind == "atlas" || item.kind == "texture" || item.kind == "font";
    zip_set_file_compression(zip, zip_uint64_t(index), pixels ? ZIP_CM_STORE : ZIP_CM_DEFLATE, pixels ? 0 : 6);
    if (!secret.empty() && zip_file_set_encryption(zip, zip_uint64_t(index), ZIP_EM_AES_256, secret.c_str()) != 0)
      return zip_discard(zip), false;
    zip_file_set_dostime(zip, zip_uint64_t(index), 0, 0x21, 0);
  }
  zip_set_archive_comment(zip, bundleName.data(), zip_uint16_t(bundleName.size()));
  if (zip_close(zip) != 0) return zip_discard(zip), false;
  return RenameFile(beside, path) == FileResult::Done;
}

}  // namespace engine
