#include "tests/sound/heard.h"

#include <AL/alc.h>
#include <AL/alext.h>
#include <dlfcn.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "engine/object/loop.h"

namespace {

constexpr int kRate = 48000;
ALCdevice* device = nullptr;
std::vector<float> kept;  // left and right in turn

void Listen() {
  static auto render = LPALCRENDERSAMPLESSOFT(alcGetProcAddress(device, "alcRenderSamplesSOFT"));
  static double owed = 0;
  owed += double(engine::Time().realDelta) * kRate;
  const auto frames = size_t(owed);
  owed -= double(frames);
  kept.resize(kept.size() + frames * 2);
  render(device, kept.data() + kept.size() - frames * 2, ALCsizei(frames));
}
// Saves the sound to the file that GAME_SOUNDS names, to listen to it afterwards.
void WriteDown() {
  const char* path = std::getenv("GAME_SOUNDS");
  if (!path) return;
  SF_INFO info{.samplerate = kRate, .channels = 2, .format = SF_FORMAT_WAV | SF_FORMAT_FLOAT};
  SNDFILE* file = sf_open(path, SFM_WRITE, &info);
  sf_writef_float(file, kept.data(), sf_count_t(kept.size() / 2));
  sf_close(file);
}

// Weights frequencies as the ear does: ITU-R BS.1770 at this rate.
struct Filter {
  double b0, b1, b2, a1, a2, z1 = 0, z2 = 0;
  double operator()(double x) {
    const double y = b0 * x + z1;
    z1 = b1 * x - a1 * y + z2;
    z2 = b2 * x - a2 * y;
    return y;
  }
};
double Power(size_t from, size_t to) {
  double sum = 0;
  for (size_t side : {0, 1}) {
    Filter head{1.53512485958697, -2.69169618940638, 1.19839281085285, -1.69065929318241, 0.73248077421585};
    Filter low{1, -2, 1, -1.99004745483398, 0.99007225036621};
    for (size_t i = from; i < to; ++i) {
      const double heard = low(head(kept[i * 2 + side]));
      sum += heard * heard;
    }
  }
  return sum / double(std::max<size_t>(to - from, 1));
}
size_t At(double seconds) { return std::min(size_t(std::max(seconds, 0.0) * kRate), kept.size() / 2); }
float Lufs(double power) { return float(-0.691 + 10 * std::log10(std::max(power, 1e-12))); }

}  // namespace

// These are called instead of the library's own functions.
extern "C" ALCdevice* alcOpenDevice(const ALCchar*) {
  auto open = LPALCLOOPBACKOPENDEVICESOFT(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
  return device = open(nullptr);
}
extern "C" ALCcontext* alcCreateContext(ALCdevice* on, const ALCint*) {
  static const ALCint wanted[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT,
                                  ALC_FLOAT_SOFT,           ALC_FREQUENCY,   kRate,
                                  ALC_OUTPUT_LIMITER_SOFT,  ALC_FALSE,       0};
  [[maybe_unused]] static const bool keeps = engine::AtStage(engine::Stage::EndOfFrame, "what is heard", &Listen);
  std::atexit(&WriteDown);
  return LPALCCREATECONTEXT(dlsym(RTLD_NEXT, "alcCreateContext"))(on, wanted);
}

double Heard::Now() { return double(kept.size() / 2) / kRate; }
float Heard::Loudness(double from, double to) { return Lufs(Power(At(from), At(to))); }
float Heard::Loudest(double from, double to) {
  double most = 0;
  for (double at = from; at + 0.4 <= to; at += 0.1) most = std::max(most, Power(At(at), At(at + 0.4)));
  return Lufs(most);
}
float Heard::Peak(double from, double to) {
  float most = 0;
  for (size_t i = At(from) * 2; i < At(to) * 2; ++i) most = std::max(most, std::abs(kept[i]));
  return most;
}
