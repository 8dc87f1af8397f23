#include "engine/data/gzip.h"

#include <zlib.h>

#include <algorithm>

namespace engine {
namespace {
constexpr int kGzip = 16 + MAX_WBITS;
Bytef* Bytes(const char* p) { return reinterpret_cast<Bytef*>(const_cast<char*>(p)); }
}  // namespace

std::string Gzip(std::string_view data) {
  z_stream z{};
  deflateInit2(&z, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kGzip, 8, Z_DEFAULT_STRATEGY);
  std::string out(deflateBound(&z, data.size()) + 32, '\0');
  z.next_in = Bytes(data.data());
  z.avail_in = uInt(data.size());
  z.next_out = Bytes(out.data());
  z.avail_out = uInt(out.size());
  deflate(&z, Z_FINISH);
  out.resize(z.total_out);
  deflateEnd(&z);
  return out;
}

bool Gunzip(std::string_view packed, size_t limit, std::string& out) {
  z_stream z{};
  if (inflateInit2(&z, kGzip) != Z_OK) return false;
  z.next_in = Bytes(packed.data());
  z.avail_in = uInt(packed.size());
  std::string made;
  int result = Z_OK;
  while (result == Z_OK && made.size() <= limit) {
    size_t had = made.size();
    made.resize(std::min(limit + 1, std::max<size_t>(had * 2, 16384)));
    if (made.size() == had) break;
    z.next_out = Bytes(made.data() + had);
    z.avail_out = uInt(made.size() - had);
    result = inflate(&z, Z_NO_FLUSH);
    made.resize(made.size() - z.avail_out);
    if (result == Z_BUF_ERROR) break;
  }
  inflateEnd(&z);
  if (result != Z_STREAM_END || made.size() > limit) return false;
  out = std::move(made);
  return true;
}

}  // namespace engine
