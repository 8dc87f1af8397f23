#include "engine/draw/picture.h"

#include <jerror.h>
#include <jpeglib.h>
#include <png.h>

#include <algorithm>
#include <csetjmp>
#include <cstdlib>

namespace engine {
namespace {

constexpr uint32_t kLargest = 4096;

uint32_t Premultiplied(uint32_t pixel) {
  uint32_t alpha = pixel >> 24, made = alpha << 24;
  for (int shift : {0, 8, 16}) made |= ((pixel >> shift & 255) * alpha + 127) / 255 << shift;
  return made;
}
uint32_t Straight(uint32_t pixel) {
  uint32_t alpha = pixel >> 24, made = alpha << 24;
  if (alpha == 0) return 0;
  for (int shift : {0, 8, 16}) made |= std::min(((pixel >> shift & 255) * 255 + alpha / 2) / alpha, 255u) << shift;
  return made;
}
std::vector<uint32_t> Straight(const Picture& picture) {
  std::vector<uint32_t> pixels(picture.pixels.size());
  std::transform(picture.pixels.begin(), picture.pixels.end(), pixels.begin(),
                 [](uint32_t pixel) { return Straight(pixel); });
  return pixels;
}
bool Whole(const Picture& picture) {
  return picture.width > 0 && picture.height > 0 &&
         picture.pixels.size() == size_t(picture.width) * size_t(picture.height);
}

bool ReadPng(std::string_view file, Picture& picture) {
  png_image image{.version = PNG_IMAGE_VERSION};
  if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) return false;
  bool fine = image.width <= kLargest && image.height <= kLargest;
  if (fine) {
    image.format = PNG_FORMAT_RGBA;
    picture = {int(image.width), int(image.height), std::vector<uint32_t>(size_t(image.width) * image.height)};
    // A negative stride reverses the order of the rows.
    fine = png_image_finish_read(&image, nullptr, picture.pixels.data(), -int32_t(image.width * 4), nullptr);
  }
  png_image_free(&image);
  std::transform(picture.pixels.begin(), picture.pixels.end(), picture.pixels.begin(), &Premultiplied);
  return fine;
}

// When a call fails, the library jumps back to the last setjmp. No object that needs a destructor may be created in
// between.
struct JpegFault {
  jpeg_error_mgr base;
  std::jmp_buf back;
  static void Jump(j_common_ptr info) { std::longjmp(reinterpret_cast<JpegFault*>(info->err)->back, 1); }
  jpeg_error_mgr* Start() {
    jpeg_std_error(&base);
    base.error_exit = &Jump;
    base.emit_message = [](j_common_ptr info, int) {
      if (info->err->msg_code == JWRN_JPEG_EOF) Jump(info);  // the library would fill in the missing part with grey
    };
    return &base;
  }
};

bool ReadJpeg(std::string_view file, Picture& picture) {
  jpeg_decompress_struct info;
  JpegFault fault;
  info.err = fault.Start();
  jpeg_create_decompress(&info);
  if (setjmp(fault.back)) {
    jpeg_destroy_decompress(&info);
    return false;
  }
  jpeg_mem_src(&info, reinterpret_cast<const unsigned char*>(file.data()), file.size());
  jpeg_read_header(&info, true);
  if (info.image_width > kLargest || info.image_height > kLargest) std::longjmp(fault.back, 1);
  info.out_color_space = JCS_EXT_RGBA;
  jpeg_start_decompress(&info);
  size_t width = info.output_width, height = info.output_height;
  picture.width = int(width);
  picture.height = int(height);
  picture.pixels.resize(width * height);
  while (info.output_scanline < height) {
    auto* row = reinterpret_cast<JSAMPROW>(&picture.pixels[(height - 1 - info.output_scanline) * width]);
    jpeg_read_scanlines(&info, &row, 1);
  }
  jpeg_finish_decompress(&info);
  jpeg_destroy_decompress(&info);
  return true;
}

}  // namespace

bool ReadPicture(std::string_view file, Picture& picture) {
  return file.starts_with("\x89PNG") ? ReadPng(file, picture) : ReadJpeg(file, picture);
}

std::string WritePng(const Picture& picture) {
  if (!Whole(picture)) return {};
  png_image image{.version = PNG_IMAGE_VERSION,
                  .width = uint32_t(picture.width),
                  .height = uint32_t(picture.height),
                  .format = PNG_FORMAT_RGBA,
                  .flags = PNG_IMAGE_FLAG_FAST};
  auto pixels = Straight(picture);
  std::string file;
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
  file.resize(size);
  if (!png_image_write_to_memory(&image, file.data(), &size, false, pixels.data(), -picture.width * 4, nullptr))
    size = 0;
  file.resize(size);
  return file;
}

std::string WriteJpeg(const Picture& picture, int quality) {
  if (!Whole(picture)) return {};
  auto pixels = Straight(picture);
  unsigned char* bytes = nullptr;
  unsigned long size = 0;
  jpeg_compress_struct info;
  JpegFault fault;
  info.err = fault.Start();
  jpeg_create_compress(&info);
  if (!setjmp(fault.back)) {
    jpeg_mem_dest(&info, &bytes, &size);
    info.image_width = JDIMENSION(picture.width);
    info.image_height = JDIMENSION(picture.height);
    info.input_components = 4;
    info.in_color_space = JCS_EXT_RGBA;
    jpeg_set_defaults(&info);
    jpeg_set_quality(&info, quality, true);
    jpeg_start_compress(&info, true);
    while (info.next_scanline < info.image_height) {
      auto at = size_t(info.image_height - 1 - info.next_scanline) * info.image_width;
      auto* row = reinterpret_cast<JSAMPROW>(&pixels[at]);
      jpeg_write_scanlines(&info, &row, 1);
    }
    jpeg_finish_compress(&info);
  } else {
    size = 0;
  }
  jpeg_destroy_compress(&info);
  std::string file(reinterpret_cast<const char*>(bytes), size);
  std::free(bytes);
  return file;
}

}  // namespace engine
