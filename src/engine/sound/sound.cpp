#include "engine/sound/sound.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"

namespace engine {
namespace {

// Opens the sound device at the first call. Returns false if there is none.
bool Device() {
  static const bool open = [] {
    ALCdevice* device = alcOpenDevice(nullptr);
    ALCcontext* context = device ? alcCreateContext(device, nullptr) : nullptr;
    if (!context || !alcMakeContextCurrent(context)) return Log("no sound device: the game stays silent"), false;
    alDistanceModel(AL_NONE);  // SoundSource::Apply handles distances itself
    return true;
  }();
  return open;
}

struct Memory {
  const std::string* bytes;
  sf_count_t at = 0;
};
SF_VIRTUAL_IO MemoryFile() {
  SF_VIRTUAL_IO io;
  io.get_filelen = [](void* m) { return sf_count_t(static_cast<Memory*>(m)->bytes->size()); };
  io.seek = [](sf_count_t offset, int whence, void* m) {
    auto& memory = *static_cast<Memory*>(m);
    auto size = sf_count_t(memory.bytes->size());
    sf_count_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? memory.at : size;
    return memory.at = std::clamp<sf_count_t>(from + offset, 0, size);
  };
  io.read = [](void* to, sf_count_t count, void* m) {
    auto& memory = *static_cast<Memory*>(m);
    count = std::min(count, sf_count_t(memory.bytes->size()) - memory.at);
    std::memcpy(to, memory.bytes->data() + memory.at, size_t(count));
    memory.at += count;
    return count;
  };
  io.write = [](const void*, sf_count_t, void*) { return sf_count_t(0); };
  io.tell = [](void* m) { return static_cast<Memory*>(m)->at; };
  return io;
}

constexpr sf_count_t kLongestClip = 600;  // seconds; more means a damaged header
constexpr float kLong = 15;               // seconds; shorter clips are decoded once, since they play often

// An open recording. `bytes` must outlive it.
class Recording {
 public:
  explicit Recording(const std::string& bytes) : memory_{&bytes} {
    SF_VIRTUAL_IO io = MemoryFile();
    file_ = sf_open_virtual(&io, SFM_READ, &info_, &memory_);
  }
  Recording(const Recording&) = delete;
  ~Recording() {
    if (file_) sf_close(file_);
  }
  bool Fine() const {
    return file_ && info_.channels >= 1 && info_.channels <= 2 && info_.frames > 0 &&
           info_.frames <= kLongestClip * info_.samplerate;
  }
  const SF_INFO& Info() const { return info_; }
  void Seek(float seconds) { sf_seek(file_, sf_count_t(seconds * float(info_.samplerate)), SEEK_SET); }
  std::vector<int16_t> Read(float seconds) {
    const auto frames = std::min(sf_count_t(seconds * float(info_.samplerate)), info_.frames);
    std::vector<int16_t> samples(size_t(frames * info_.channels));
    samples.resize(size_t(std::max<sf_count_t>(sf_readf_short(file_, samples.data(), frames), 0) * info_.channels));
    return samples;
  }
  std::vector<int16_t> ReadAll() { return Read(float(kLongestClip)); }

 private:
  Memory memory_;
  SF_INFO info_{};
  SNDFILE* file_ = nullptr;
};
void FillBuffer(ALuint buffer, int channels, int rate, const std::vector<int16_t>& samples) {
  alBufferData(buffer, channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
               ALsizei(samples.size() * sizeof(int16_t)), rate);
}

// Loops that were stopped. They play on for a moment, while their volume goes down to 0, because a sudden end would be
// heard as a click.
struct Fading {
  ALuint source;
  std::shared_ptr<void> heard;  // keeps its buffers alive until `end`
  double end;
};
auto& Faders() {
  static auto* fading = new std::vector<Fading>;
  return *fading;
}
constexpr double kFade = 0.05;  // seconds; the device takes up to 20 ms to lower the volume, and begins a little later
void FadeOut(ALuint source, std::shared_ptr<void> heard) {
  [[maybe_unused]] static const bool ends = AtStage(Stage::EndOfFrame, "loops that fade", [] {
    std::erase_if(Faders(), [](Fading& f) {
      if (f.end > Time().realNow) return false;
      alDeleteSources(1, &f.source);
      return true;
    });
  });
  alSourcef(source, AL_GAIN, 0);
  Faders().push_back({source, std::move(heard), Time().realNow + kFade});
}

}  // namespace

GAME_COMPONENT(SoundSource);

std::shared_ptr<SoundClip> SoundClip::Make(int channels, int rate, std::vector<int16_t> samples) {
  auto clip = std::make_shared<SoundClip>();
  clip->channels_ = std::clamp(channels, 1, 2);
  clip->rate_ = std::max(rate, 1);
  clip->samples_ = std::move(samples);
  clip->length_ = float(clip->samples_.size()) / float(clip->channels_ * clip->rate_);
  return clip;
}
std::shared_ptr<Asset> SoundClip::Decode(std::string bytes, std::string_view) {
  std::shared_ptr<SoundClip> clip;
  {
    Recording recording(bytes);
    if (!recording.Fine()) return nullptr;
    const SF_INFO& info = recording.Info();
    const float length = float(info.frames) / float(info.samplerate);
    clip = Make(info.channels, info.samplerate, length > kLong ? std::vector<int16_t>() : recording.ReadAll());
    if (length <= kLong) return clip->samples_.empty() ? nullptr : clip;
    clip->length_ = length;
  }
  clip->packed_ = std::move(bytes);
  return clip;
}
const std::vector<int16_t>& SoundClip::Samples() {
  if (samples_.empty() && !packed_.empty()) samples_ = Recording(packed_).ReadAll();
  return samples_;
}
SoundClip::~SoundClip() {
  if (buffer_) alDeleteBuffers(1, &buffer_);
}

// Decodes a long clip while it plays: a few seconds ahead, one piece per frame.
class SoundSource::Stream {
 public:
  Stream(std::shared_ptr<SoundClip> clip, ALuint source, float from)
      : clip_(std::move(clip)), recording_(clip_->packed_), source_(source) {
    recording_.Seek(from);
  }
  Stream(const Stream&) = delete;
  ~Stream() { alDeleteBuffers(ALsizei(buffers_.size()), buffers_.data()); }  // its source was deleted before
  void Feed(bool loop) {
    ALint played = 0, state = 0;
    alGetSourcei(source_, AL_BUFFERS_PROCESSED, &played);
    spare_.resize(spare_.size() + size_t(played));
    if (played > 0) alSourceUnqueueBuffers(source_, played, &spare_[spare_.size() - size_t(played)]);
    if (spare_.empty() && buffers_.size() == kPieces) return;
    auto piece = recording_.Read(kPiece);
    if (piece.empty() && loop) {
      recording_.Seek(0);
      piece = recording_.Read(kPiece);
    }
    if (piece.empty()) return;
    if (spare_.empty()) {
      alGenBuffers(1, &buffers_.emplace_back());
      spare_.push_back(buffers_.back());
    }
    FillBuffer(spare_.back(), clip_->channels_, clip_->rate_, piece);
    alSourceQueueBuffers(source_, 1, &spare_.back());
    spare_.pop_back();
    // The source stops when a frame takes longer than all queued pieces.
    alGetSourcei(source_, AL_SOURCE_STATE, &state);
    if (state == AL_STOPPED) alSourcePlay(source_);
  }
  static constexpr size_t kPieces = 16, kFirst = 8;

 private:
  static constexpr float kPiece = 0.25f;
  std::shared_ptr<SoundClip> clip_;
  Recording recording_;
  ALuint source_;
  std::vector<ALuint> buffers_, spare_;  // spare_: those that are free for the next piece
};

SoundSource::~SoundSource() { Free(); }
void SoundSource::SetClip(std::shared_ptr<SoundClip> clip) {
  Stop();
  clip_ = std::move(clip);
}
void SoundSource::SetVolume(float volume) {
  volume_ = std::max(volume, 0.f);
  Apply();
}
void SoundSource::SetPitch(float pitch) {
  float at = Position();
  pitch_ = std::max(pitch, 0.01f);
  started_ = Time().realNow - at / pitch_;
  Apply();
}
void SoundSource::SetLoop(bool loop) {
  loop_ = loop;
  Apply();
}
void SoundSource::SetBlend(float blend, float nearDistance, float farDistance) {
  blend_ = std::clamp(blend, 0.f, 1.f);
  near_ = nearDistance;
  far_ = std::max(farDistance, nearDistance + 0.001f);
  Apply();
}

void SoundSource::Play(float from) {
  Stop();
  kept_ = from;
  Resume();
}
void SoundSource::Resume() {
  if (playing_ || !clip_) return;
  playing_ = true;
  started_ = Time().realNow - kept_ / pitch_;
  if (!Device()) return;
  const bool streams = !clip_->packed_.empty();
  if (!streams && !clip_->buffer_) {
    alGetError();
    alGenBuffers(1, &clip_->buffer_);
    FillBuffer(clip_->buffer_, clip_->channels_, clip_->rate_, clip_->samples_);
    if (alGetError() == AL_NO_ERROR) clip_->samples_ = {};  // the device has a copy
  }
  if (!source_) {
    alGetError();
    alGenSources(1, &source_);
    if (alGetError() != AL_NO_ERROR) source_ = 0;  // too many sources at once: this one stays silent
    if (!source_) return;
    if (streams) {
      stream_ = std::make_shared<Stream>(clip_, source_, kept_);
      for (size_t i = 0; i < Stream::kFirst; ++i) stream_->Feed(loop_);
    } else {
      alSourcei(source_, AL_BUFFER, ALint(clip_->buffer_));
      alSourcef(source_, AL_SEC_OFFSET, kept_);
    }
  }
  Apply();
  alSourcePlay(source_);
}
void SoundSource::Pause() {
  if (!Playing()) return;
  kept_ = Position();
  playing_ = false;
  if (source_) alSourcePause(source_);
}
void SoundSource::Stop() {
  playing_ = false;
  kept_ = 0;
  Free();
}
void SoundSource::Free() {
  if (!source_) return;
  const ALuint source = std::exchange(source_, 0);
  const std::shared_ptr<Stream> stream = std::exchange(stream_, nullptr);
  ALint state = 0;
  alGetSourcei(source, AL_SOURCE_STATE, &state);
  if (loop_ && state == AL_PLAYING) return FadeOut(source, stream ? std::shared_ptr<void>(stream) : clip_);
  alDeleteSources(1, &source);
}
bool SoundSource::Playing() const {
  return playing_ && clip_ && (loop_ || (Time().realNow - started_) * pitch_ < clip_->Length());
}
float SoundSource::Position() const {
  if (!playing_ || !clip_) return kept_;
  float at = float((Time().realNow - started_) * pitch_);
  return loop_ && clip_->Length() > 0 ? std::fmod(at, clip_->Length()) : std::min(at, clip_->Length());
}
void SoundSource::OnFrame(float) {
  if (playing_ && !Playing()) Stop();
  if (playing_ && stream_) stream_->Feed(loop_);
  if (playing_ && blend_ > 0) Apply();
}
void SoundSource::Apply() {
  if (!source_) return;
  auto ear = blend_ > 0 ? Camera::Main() : nullptr;
  float distance = ear ? (node()->WorldPosition() - ear->node()->WorldPosition()).Length() : 0;
  float heard = std::clamp((far_ - distance) / (far_ - near_), 0.f, 1.f);
  alSourcef(source_, AL_GAIN, volume_ * Lerp(1.f, heard, blend_));
  alSourcef(source_, AL_PITCH, pitch_);
  alSourcei(source_, AL_LOOPING, loop_ && !stream_);
}

void MuteSound(bool mute) {
  if (Device()) alListenerf(AL_GAIN, mute ? 0 : 1);
}

}  // namespace engine
