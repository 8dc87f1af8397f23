#include "engine/draw/glyph_sheet.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <unordered_map>

#include "engine/draw/distance_field.h"
#include "engine/draw/font.h"
#include "engine/draw/renderer.h"

namespace engine {
namespace {

using Glyph = GlyphSheet::Glyph;

double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

struct Drawn {
  Glyph* glyph;
  DistanceField field;
};

// Draws letters on background threads.
class Workshop {
 public:
  Workshop() {
    for (auto& thread : threads_) thread = std::jthread([this](std::stop_token stop) { Run(stop); });
  }
  void Ask(Glyph& glyph) {
    glyph.asked = true;
    {
      std::lock_guard lock(mutex_);
      asked_.push_back({&glyph, glyph.font, glyph.id});
    }
    wake_.notify_one();
  }
  // Takes all letters that are finished. If there are none and one is wanted, draws that one here or, if a thread has
  // already begun it, waits until `end` for one to be finished.
  void Take(std::vector<Drawn>& to, const Glyph* wanted, double end) {
    std::unique_lock lock(mutex_);
    if (wanted && done_.empty()) {
      auto at = std::find_if(asked_.begin(), asked_.end(), [&](const Job& j) { return j.glyph == wanted; });
      if (at != asked_.end()) {
        Job job = *at;
        asked_.erase(at);
        lock.unlock();
        to.push_back({job.glyph, own_.Make(*job.font, job.id)});
        lock.lock();
      } else {
        finished_.wait_for(lock, std::chrono::duration<double>(end - Now()), [&] { return !done_.empty(); });
      }
    }
    for (Drawn& drawn : done_) to.push_back(std::move(drawn));
    done_.clear();
  }

 private:
  struct Job {
    Glyph* glyph;  // belongs to the main thread
    const Font* font;
    uint32_t id;
  };
  void Run(std::stop_token stop) {
    LetterMaker maker;
    std::unique_lock lock(mutex_);
    while (wake_.wait(lock, stop, [&] { return !asked_.empty(); })) {
      Job job = asked_.front();
      asked_.pop_front();
      lock.unlock();
      Drawn drawn{job.glyph, maker.Make(*job.font, job.id)};
      lock.lock();
      done_.push_back(std::move(drawn));
      finished_.notify_one();
    }
  }

  std::mutex mutex_;
  std::condition_variable_any wake_, finished_;
  std::deque<Job> asked_;
  std::vector<Drawn> done_;
  LetterMaker own_;
  std::jthread threads_[2];  // the last member, because the threads use all others
};
Workshop& Letters() {
  static Workshop workshop;
  return workshop;
}

// Where the next letter goes: row after row, sheet after sheet.
struct Place {
  int sheet = 0, x = 1, y = 1, row = 0;
};
struct Known {
  std::unordered_map<uint64_t, Glyph> glyphs;
  std::unordered_map<const Font*, uint64_t> fonts;
  std::vector<Glyph*> onSheet[GlyphSheet::kSheets];
  Place place{.y = GlyphSheet::kSize};  // as if a sheet were full, so that the first letter opens one
  double patience = 0;
};
Known& All() {
  static auto* known = new Known;
  return *known;
}

}  // namespace

uint32_t GlyphSheet::frame_ = 1, GlyphSheet::lastUsed_[kSheets] = {};

const std::shared_ptr<Texture>& GlyphSheet::Picture() {
  static auto* picture = new auto(Texture::MakeSheets(kSize, kSize, kSheets));
  return *picture;
}

Glyph* GlyphSheet::Find(const Font& font, uint32_t id) {
  Known& all = All();
  auto [at, first] = all.fonts.try_emplace(&font, all.fonts.size());
  Glyph& glyph = all.glyphs[at->second << 32 | id];
  if (!glyph.font) glyph.font = &font, glyph.id = id;
  if (!Renderer::IsOpen()) return &glyph;
  if (!glyph.asked) Letters().Ask(glyph);
  // Draw all ASCII characters at once, because nearly every text needs some of them.
  if (first && &font == FontFor("en", 'a'))
    for (char32_t c = '!'; c < 0x7F; ++c) Find(font, font.GlyphOf(c));
  return &glyph;
}

// Starts a new row or sheet if the letter doesn't fit. Returns false if all sheets are in use in this frame.
bool GlyphSheet::MakeRoom(int width, int height) {
  Known& all = All();
  Place& to = all.place;
  if (to.x + width + 2 > kSize) to = {to.sheet, 1, to.y + to.row + 2, 0};
  if (to.y + height + 2 <= kSize) return true;
  auto oldest = std::min_element(lastUsed_, lastUsed_ + kSheets);
  if (*oldest == frame_) return false;
  to = {int(oldest - lastUsed_)};
  Picture()->ClearSheet(to.sheet);  // small letters also show a little of what lies around them
  for (Glyph* glyph : all.onSheet[to.sheet]) glyph->sheet = kMissing, glyph->asked = false;
  all.onSheet[to.sheet].clear();
  lastUsed_[to.sheet] = frame_;
  return true;
}

void GlyphSheet::Put(Glyph& glyph, const DistanceField& field) {
  if (field.bytes.empty()) return void(glyph.sheet = kEmpty);
  if (!MakeRoom(field.width, field.height)) return void(glyph.asked = false);
  Place& to = All().place;
  // The area ends in the middle of the outermost pixels, so that smoothing doesn't reach a neighbour.
  glyph.x = field.left + 0.5f;
  glyph.y = field.bottom + 0.5f;
  glyph.width = float(field.width - 1);
  glyph.height = float(field.height - 1);
  constexpr float kPart = 1.f / kSize;
  glyph.uv = {(float(to.x) + 0.5f) * kPart, (float(to.y) + 0.5f) * kPart, glyph.width * kPart, glyph.height * kPart};
  glyph.sheet = int8_t(to.sheet);
  lastUsed_[to.sheet] = std::max(lastUsed_[to.sheet], frame_ - 1);
  All().onSheet[to.sheet].push_back(&glyph);
  Picture()->SetBytes(to.sheet, to.x, to.y, field.width, field.height, field.bytes);
  to.x += field.width + 2;
  to.row = std::max(to.row, field.height);
}

void GlyphSheet::TakeDrawn(const Glyph* wanted, double end) {
  static std::vector<Drawn> drawn;
  Letters().Take(drawn, wanted, end);
  for (Drawn& d : drawn) Put(*d.glyph, d.field);
  drawn.clear();
}

bool GlyphSheet::Fetch(Glyph& glyph) {
  Known& all = All();
  if (!Renderer::IsOpen()) return false;
  if (!glyph.asked) Letters().Ask(glyph);
  double start = Now(), end = start + all.patience;
  while (glyph.sheet == kMissing && glyph.asked && Now() < end) TakeDrawn(&glyph, end);
  all.patience -= Now() - start;
  if (glyph.sheet >= 0) lastUsed_[glyph.sheet] = frame_;
  return glyph.sheet >= 0;
}

void GlyphSheet::BeginFrame(double patience) {
  ++frame_;
  All().patience = patience;
  TakeDrawn(nullptr, 0);
}

}  // namespace engine
