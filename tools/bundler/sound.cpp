/*
 * Turns a recipe or a recording into Ogg Vorbis data. Score reads a recipe line by line into
 * phrases, voices and finished sox output, mixes the tones that Instrument computes, and then
 * either adds an echo to a loop or trims a single sound. Recordings are decoded by libsndfile or
 * mpg123 instead. Both are scaled through GainTo, kept within kCeiling and encoded by sox. Between
 * these steps, sound is a vector of floats with left and right in turn, so sizes and offsets must
 * stay even.
 */
#include "sound.h"

#include <mpg123.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <map>
#include <numbers>
#include <stdexcept>
#include <tuple>
#include <vector>

#include "engine/data/random.h"
#include "engine/data/text.h"
#include "run.h"
#include "sources.h"

using namespace engine;

namespace {

constexpr int kRate = 32000;
constexpr float kLouder = 3;  // dB, for all sounds together: recipes only say how loud they are compared to each other
constexpr float kCeiling = 0.55f;  // the loudest sample of any sound
constexpr float kTurn = 2 * std::numbers::pi_v<float>;

struct Note {
  float pitch;  // in Hz; 0: silence
  float beats;
};

// The position of a letter in kNames is its distance from c in semitones, because blanks stand
// where the sharps are. "a4" has half 9 and gives 440 Hz; "c5" is 0 - 9 + 12 = 3 semitones higher,
// about 523 Hz.
float PitchOf(std::string_view name) {
  if (name == "-") return 0;
  constexpr std::string_view kNames = "c d ef g a b";
  // An empty name becomes '?', which isn't in kNames. A blank is in it, so the next check has to
  // refuse that separately.
  auto key = kNames.find(name.empty() ? '?' : name[0]);
  if (name.size() < 2 || key == kNames.npos || name[0] == ' ')
    throw std::runtime_error("unknown note: " + std::string(name));
  int half = int(key);
  if (name[1] == '#') ++half;
  int32_t octave = 4;
  if (!ParseNumber(name.substr(name[1] == '#' ? 2 : 1), octave))
    throw std::runtime_error("invalid octave: " + std::string(name));
  return 440 * std::exp2(float(half - 9 + (octave - 4) * 12) / 12);
}

// Play() returns the value of a note's wave, t seconds after its start. `length` is how long the key is held.
class Instrument {
 public:
  static float Play(std::string_view kind, float pitch, float t, float length, Random& noise) {
    // Leaves out partials from half the sample rate on, which would come back as false lower
    // tones. For a marimba at 2000 Hz, the partial at 9.2 times the pitch would be 18400 Hz, above
    // the limit of 16000.
    auto sine = [&](float times) { return pitch * times < kRate / 2.f ? std::sin(kTurn * pitch * times * t) : 0; };
    auto fade = [&](float seconds) { return std::exp(-t / seconds); };
    // Rises within `in` seconds, stays at 1 while the key is held, and then falls to 0 in a
    // straight line within `out` seconds.
    auto held = [&](float in, float out) {
      float up = std::min(1.f, t / in);
      return t < length ? up : up * std::max(0.f, 1 - (t - length) / out);
    };
    auto hiss = [&] { return noise.Range(-1.f, 1.f); };
    // This is 1 at 440 Hz, 0.5 at 1760 Hz and 2 at 110 Hz.
    const float ring = std::sqrt(440 / std::max(pitch, 1.f));  // high notes fade sooner, as small things do
    if (kind == "marimba")
      return sine(1) * fade(0.32f * ring) + 0.36f * sine(3.93f) * fade(0.11f) + 0.16f * sine(9.2f) * fade(0.03f);
    if (kind == "bell")
      return sine(1) * fade(0.55f * ring) + 0.35f * sine(2.76f) * fade(0.25f * ring) +
             0.2f * sine(5.4f) * fade(0.1f * ring);
    if (kind == "pluck") {
      float sum = 0;
      for (float k = 1; k <= 12; ++k) sum += sine(k) / std::pow(k, 1.35f) * fade(0.45f * ring / std::sqrt(k));
      return sum * 0.8f;
    }
    if (kind == "flute") {
      // The vibrato swings 5.2 times a second and takes half a second to reach its full depth.
      float shake = std::sin(kTurn * 5.2f * t) * 0.012f * std::min(1.f, t * 2);
      float body = std::sin(kTurn * pitch * t + shake * pitch * 0.1f);
      return (body + 0.18f * sine(2) + 0.05f * sine(3) + 0.012f * hiss()) * held(0.05f, 0.09f) * 0.8f;
    }
    if (kind == "bass") return (0.7f * sine(1) + 0.5f * sine(2) + 0.25f * sine(3)) * held(0.008f, 0.06f) * fade(0.6f);
    if (kind == "pad") {
      float sum = 0;
      // The three slightly different pitches drift against each other, which makes the tone waver.
      for (float off : {0.996f, 1.f, 1.005f})
        for (int k = 1; k <= 4; ++k) sum += std::sin(kTurn * pitch * off * float(k) * t) / float(k * k);
      return sum * 0.3f * held(0.35f, 0.5f);
    }
    // The square of t makes the pitch rise: the frequency is pitch * (1 + 14 * t), so 1.7 times
    // the pitch after 0.05 seconds.
    if (kind == "pop") return std::sin(kTurn * pitch * (t + 7 * t * t)) * fade(0.03f) * std::min(1.f, t / 0.002f);
    if (kind == "wood")
      return (sine(1) + 0.5f * sine(2.57f) * fade(0.012f)) * fade(0.035f) + 0.2f * hiss() * fade(0.003f);
    // Ignores the pitch of the note: the frequency drops from about 298 Hz to 64 Hz as the
    // exponential dies away.
    if (kind == "kick") return std::sin(kTurn * (64 * t + 9 * (1 - std::exp(-t * 26)))) * fade(0.13f) * 1.4f;
    if (kind == "snare") return (hiss() * 1.5f + std::sin(kTurn * 190 * t) * 0.8f) * fade(0.06f);
    if (kind == "hat") return hiss() * fade(0.022f) * 1.7f;
    if (kind == "shaker") return hiss() * std::min(1.f, t / 0.03f) * fade(0.035f) * 1.8f;
    throw std::runtime_error("unknown instrument: " + std::string(kind));
  }
  // Noisy instruments, for which no two notes are quite the same.
  static bool Hisses(std::string_view kind) {
    return kind == "flute" || kind == "wood" || kind == "snare" || kind == "hat" || kind == "shaker";
  }
  // Struck instruments, which ring on by themselves.
  static bool Struck(std::string_view kind) { return kind == "marimba" || kind == "bell" || kind == "pluck"; }
  // The seconds a tone gets beyond the length of its note. They must cover the release in Play,
  // such as 0.5 seconds for a pad, or Tone cuts it short.
  static float Tail(std::string_view kind) {
    return kind == "bell" ? 3.f : kind == "marimba" || kind == "pluck" ? 2.5f : kind == "pad" ? 0.6f : 0.4f;
  }
};

float Peak(const std::vector<float>& sound) {
  // Not 0, because ReadRecording divides by the result, even for silence.
  float most = 1e-6f;
  for (float v : sound) most = std::max(most, std::abs(v));
  return most;
}

// Returns the loudness of the loudest fifth of a second, as a phone plays it: with little of the low notes.
float Loudness(const std::vector<float>& sound, int rate) {
  // Counts samples of both channels: at 32000 Hz, 12800 of them are 0.2 seconds.
  const size_t window = size_t(rate) / 5 * 2;
  // Adapts the filter to the rate, so that recordings are measured like recipes: 0.05 at 32000 Hz,
  // about 0.033 at 48000 Hz.
  const float follow = 0.05f * kRate / float(rate);
  std::vector<float> heard(sound.size());
  float low[2] = {};
  double sum = 0, most = 1e-6;
  for (size_t i = 0; i < sound.size(); ++i) {
    // Each channel has its own running average, which follows the low notes; what remains after
    // subtracting it is what counts.
    low[i % 2] += (sound[i] - low[i % 2]) * follow;
    heard[i] = sound[i] - low[i % 2];
    sum += heard[i] * heard[i];
    if (i >= window) sum -= heard[i - window] * heard[i - window];
    most = std::max(most, sum);
  }
  // Divides by the whole window even if the sound is shorter. A steady sound of 0.05 seconds
  // therefore counts as half as loud as one that fills the window.
  return float(std::sqrt(most / double(window)));
}
// Returns the factor that gives a sound this loudness, in dB as recipes say it.
float GainTo(float loud, const std::vector<float>& sound, int rate) {
  // For -20 dB the target is 10^(-17 / 20), about 0.14.
  return std::pow(10.f, (loud + kLouder) / 20) / Loudness(sound, rate);
}

class Score {
 public:
  explicit Score(const std::string& text) {
    int line = 0;
    for (auto whole : Split(text, '\n')) {
      ++line;
      // Only a '#' at the very start makes a line a comment, because elsewhere it is a sharp, as
      // in "c#4".
      auto words = Trim(whole.substr(0, whole.find('#') == 0 ? 0 : whole.npos));
      if (words.empty()) continue;
      try {
        Read(words);
      } catch (const std::exception& e) {
        throw std::runtime_error(Format("line {0}: {1}", line, e.what()));
      }
    }
    if (voices_.empty() && synths_.empty()) throw std::runtime_error("no instrument plays anything");
    // In a loop, all voices share one ring of frames, so they must be equally long. The tolerance
    // allows for rounded lengths, such as thirds of a beat.
    for (auto& voice : voices_)
      if (Repeats() && std::abs(voice.beats - voices_[0].beats) > 0.01f)
        throw std::runtime_error(
            Format("{0} plays {1} beats, {2} plays {3}", voice.kind, voice.beats, voices_[0].kind, voices_[0].beats));
  }

  // A tempo turns the recipe into a loop. This also decides the unit of beats, the damping, and
  // whether the end gets an echo or is cut off.
  bool Repeats() const { return tempo_ > 0; }
  // Returns the samples of the whole recipe, left and right in turn.
  std::vector<float> Play() const {
    float seconds = 0;
    // A single sound needs room for its last tone to fade. A loop doesn't, since Add carries tails
    // over to its start.
    for (auto& v : voices_) seconds = std::max(seconds, v.beats * Beat() + (Repeats() ? 0 : Instrument::Tail(v.kind)));
    std::vector<float> out(size_t(seconds * kRate) * 2);
    for (auto& voice : voices_) Add(out, voice);
    for (auto& synth : synths_) {
      if (synth.size() > out.size()) out.resize(synth.size());
      for (size_t i = 0; i < synth.size(); ++i) out[i] += synth[i];
    }
    if (Repeats())
      Echo(out);
    else
      End(out);
    // Measured after the echo or the trimming, so that these count, too. Soften comes last because
    // its limits are absolute levels.
    const float gain = GainTo(loud_, out, kRate);
    for (float& v : out) v = Soften(v * gain);
    return out;
  }

 private:
  using Chord = std::vector<Note>;
  struct Voice {
    std::string kind;
    // `side` goes from -1, all left, to 1, all right. In the middle, both channels get a factor of
    // about 0.71.
    float volume, side;
    std::vector<Chord> notes;
    float beats = 0;
  };

  // Seconds for one beat: 0.5 at tempo 120. Without a tempo, lengths are simply in seconds.
  float Beat() const { return Repeats() ? 60 / tempo_ : 1; }
  void Read(std::string_view line) {
    // The colon of a voice needs blanks around it, because a bare one sets the length of a note,
    // as in "c4:2".
    auto equals = line.find('='), colon = line.find(" : ");
    if (line.starts_with("tempo ")) {
      if (!ParseNumber(line.substr(6), tempo_) || tempo_ < 20)
        throw std::runtime_error("the tempo must be a number, at least 20");
    } else if (line.starts_with("loud ")) {
      if (!ParseNumber(line.substr(5), loud_)) throw std::runtime_error("the loudness must be a number");
    } else if (line.starts_with("synth ")) {
      synths_.push_back(Synth(line));
    } else if (equals != line.npos) {
      // Phrases are looked up while a line is read, so a phrase must stand above the lines that
      // use it.
      phrases_[std::string(Trim(line.substr(0, equals)))] = Notes(line.substr(equals + 1));
    } else if (colon != line.npos) {
      auto head = Split(line.substr(0, colon), ' ', false);
      // In "bell 0.4 -0.3 : c4 e4", the volume is 0.4 and the sound comes a little from the left.
      Voice voice{std::string(head[0]), 0.5f, 0, Notes(line.substr(colon + 3))};
      if (head.size() > 1) ParseNumber(head[1], voice.volume);
      if (head.size() > 2) ParseNumber(head[2], voice.side);
      for (auto& chord : voice.notes) voice.beats += chord[0].beats;
      voices_.push_back(std::move(voice));
    } else {
      throw std::runtime_error("neither a phrase nor an instrument");
    }
  }
  static std::vector<float> Synth(std::string_view words) {
    // The words of the line, starting with "synth" itself, become the effects of sox. It has no
    // input file and prints raw floats in stereo, which can be copied straight into the vector.
    std::vector<std::string> command{"sox", "-R", "-V1", "-n",  "-r", std::to_string(kRate),
                                     "-c",  "2",  "-t",  "f32", "-"};
    for (auto word : Split(words, ' ', false)) command.emplace_back(word);
    std::string raw = Run(command);
    std::vector<float> sound(raw.size() / sizeof(float));
    std::memcpy(sound.data(), raw.data(), sound.size() * sizeof(float));
    return sound;
  }
  std::vector<Chord> Notes(std::string_view text) const {
    std::vector<Chord> notes;
    // A length holds until the next one: "c4:0.5 d4 e4:2" gives 0.5, 0.5 and 2 beats.
    float beats = 1;
    for (auto word : Split(text, ' ', false)) {
      // "riff^12*2" plays the phrase riff twice, an octave higher. A word that names a phrase is
      // taken as such even if it could be a note.
      auto star = word.find('*'), shift = word.substr(0, star).find('^');
      if (auto phrase = phrases_.find(word.substr(0, std::min(star, shift))); phrase != phrases_.end()) {
        int32_t times = 1, steps = 0;
        if (star != word.npos && !ParseNumber(word.substr(star + 1), times))
          throw std::runtime_error("'*' needs a number of repetitions");
        if (shift != word.npos && !ParseNumber(word.substr(0, star).substr(shift + 1), steps))
          throw std::runtime_error("'^' needs a number of semitones");
        std::vector<Chord> moved = phrase->second;
        // Pitches are multiplied, so silence stays at 0.
        for (auto& chord : moved)
          for (auto& note : chord) note.pitch *= std::exp2(float(steps) / 12);
        for (int32_t i = 0; i < times; ++i) notes.insert(notes.end(), moved.begin(), moved.end());
        continue;
      }
      auto colon = word.find(':');
      if (colon != word.npos && (!ParseNumber(word.substr(colon + 1), beats) || beats <= 0))
        throw std::runtime_error("invalid length: " + std::string(word));
      Chord chord;
      // The notes of a chord, as in "c4+e4+g4:2", share one length, so other code may take it from
      // the first.
      for (auto name : Split(word.substr(0, colon), '+')) chord.push_back({PitchOf(name), beats});
      notes.push_back(std::move(chord));
    }
    if (notes.empty()) throw std::runtime_error("no notes");
    return notes;
  }
  // Adds a voice. On struck instruments, each note damps the one before: quickly in a sound, softly in music.
  void Add(std::vector<float>& out, const Voice& voice) const {
    const int takes = Instrument::Hisses(voice.kind) ? 3 : 1;  // noise that is always the same sounds like a machine
    // A tone that repeats is computed once for each pitch, length and take.
    std::map<std::tuple<float, float, int>, std::vector<float>> played;
    Random noise(7);
    const float damp = Repeats() ? 0.2f : 0.045f;
    const float left = std::sqrt((1 - voice.side) / 2), right = std::sqrt((1 + voice.side) / 2);
    const size_t frames = out.size() / 2;
    const size_t before = Repeats() ? kRate / 100 : 0;  // because a seam during the attack of a note would be audible
    float at = voice.beats, next = std::numeric_limits<float>::max();
    // Goes backwards, because a struck note must know when the next one starts. Silence doesn't
    // change `next`, so a note rings on through it, and the last note has no successor to damp it.
    for (size_t i = voice.notes.size(); i-- > 0;) {
      const Chord& chord = voice.notes[i];
      at -= chord[0].beats;
      if (chord[0].pitch <= 0) continue;
      // Rounding may leave `at` slightly below 0, which must not be converted to an unsigned
      // number.
      const size_t start = before + size_t(std::max(at, 0.f) * Beat() * kRate);
      const float rings = Instrument::Struck(voice.kind) ? (next - at) * Beat() * kRate : float(frames);
      for (auto& note : chord) {
        auto& tone = played[{note.pitch, note.beats, int(i) % takes}];
        if (tone.empty()) tone = Tone(voice.kind, note, noise);
        float held = voice.volume;
        // The factor for one frame: the note falls to about 37% within `damp` seconds, which are
        // 6400 frames in music and 1440 in a sound.
        const float less = std::exp(-1 / (damp * kRate));
        // Continues at the start when the end is reached, so that the tails of the last notes
        // sound into the next round of a loop.
        for (size_t k = 0, to = start % frames; k < tone.size(); ++k, to = to + 1 < frames ? to + 1 : 0) {
          if (float(k) > rings) held *= less;
          out[to * 2] += tone[k] * held * left, out[to * 2 + 1] += tone[k] * held * right;
        }
      }
      next = at;
    }
  }
  std::vector<float> Tone(std::string_view kind, const Note& note, Random& noise) const {
    const float length = note.beats * Beat();
    std::vector<float> tone(size_t((length + Instrument::Tail(kind)) * kRate));
    // The key is released a little early, which separates repeated notes. The last 400 samples,
    // 12.5 ms, fade out, or the cut would click.
    for (size_t i = 0; i < tone.size(); ++i)
      tone[i] = Instrument::Play(kind, note.pitch, float(i) / kRate, length * 0.94f, noise) *
                std::min(1.f, float(tone.size() - i) / 400);
    return tone;
  }
  // Leaves what is quiet as it is, and keeps the short peaks of struck notes below the ceiling.
  static float Soften(float v) {
    // The curve leaves the knee without a bend and approaches kCeiling: 0.55 becomes about 0.49.
    constexpr float kKnee = 0.3f, kRoom = kCeiling - kKnee;
    const float over = std::abs(v) - kKnee;
    return over <= 0 ? v : std::copysign(kKnee + kRoom * std::tanh(over / kRoom), v);
  }
  // Cuts off the inaudible end, with a short fade.
  static void End(std::vector<float>& out) {
    // 2560 samples, which are 40 ms of both channels.
    constexpr size_t kFade = kRate / 25 * 2;
    const float least = Peak(out) / 150;
    while (!out.empty() && std::abs(out.back()) < least) out.pop_back();
    // The loop above may stop at a left sample; this adds the missing right one.
    out.resize((out.size() + 1) / 2 * 2);
    // i / 2 drops the remainder, so both channels of a frame get the same factor. It is 0 for the
    // last frame.
    for (size_t i = 0; i < std::min(kFade, out.size()); ++i) out[out.size() - 1 - i] *= float(i / 2) / (kFade / 2);
  }
  // Adds the echo of a small room: delayed copies that come from the left and the right in turn.
  static void Echo(std::vector<float>& out) {
    // The echoes are taken from a copy, or they would echo again themselves.
    const std::vector<float> dry = out;
    const size_t frames = out.size() / 2;
    constexpr struct {
      float seconds, part;
    } kWalls[] = {{0.011f, 0.3f}, {0.017f, 0.3f}, {0.041f, 0.2f}, {0.053f, 0.2f}, {0.113f, 0.12f}, {0.139f, 0.12f}};
    size_t side = 0;
    for (auto& wall : kWalls) {
      for (size_t i = 0; i < frames; ++i) {
        // Adding `frames` first keeps the unsigned difference from wrapping, as long as the loop
        // is longer than the delay. The echo of the end is heard at the start, as the loop needs.
        size_t from = (i + frames - size_t(wall.seconds * kRate)) % frames * 2;
        out[i * 2 + side] += (dry[from] + dry[from + 1]) * wall.part;
      }
      side = 1 - side;
    }
  }

  float tempo_ = 0, loud_ = -20;
  // std::less<> lets find() take a string_view without making a string.
  std::map<std::string, std::vector<Chord>, std::less<>> phrases_;
  std::vector<Voice> voices_;
  std::vector<std::vector<float>> synths_;
};

// Returns the samples of an MP3 file, left and right in turn, or none if it is damaged or longer than `longest`
// samples. libsndfile would only guess the length of files that don't contain it, and stop there.
std::vector<float> ReadMp3(const std::string& path, size_t longest) {
  const std::unique_ptr<mpg123_handle, void (*)(mpg123_handle*)> file(mpg123_new(nullptr, nullptr), &mpg123_delete);
  mpg123_param(file.get(), MPG123_ADD_FLAGS, MPG123_FORCE_STEREO | MPG123_FORCE_FLOAT | MPG123_QUIET, 0);
  long rate = 0;
  int channels = 0, encoding = 0;
  // The scan goes through the whole file, so that mpg123_length returns the exact length and not
  // an estimate.
  if (mpg123_open(file.get(), path.c_str()) != MPG123_OK || mpg123_scan(file.get()) != MPG123_OK ||
      mpg123_getformat(file.get(), &rate, &channels, &encoding) != MPG123_OK)
    return {};
  // A negative result, which means an error, becomes a huge number here and is rejected as too
  // long. The vector is then empty, and so is what this function returns.
  const auto frames = size_t(mpg123_length(file.get()));
  std::vector<float> sound(frames <= longest ? frames * 2 : 0);
  const size_t size = sound.size() * sizeof(float);
  size_t read = 0;
  mpg123_read(file.get(), sound.data(), size, &read);
  return read == size ? sound : std::vector<float>();
}

// Returns the samples of an artist's file, left and right in turn.
std::vector<float> ReadRecording(const std::string& path, int& rate) {
  SF_INFO format{};
  const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(sf_open(path.c_str(), SFM_READ, &format), &sf_close);
  if (!file || format.channels > 2)
    throw std::runtime_error("damaged, or not a WAV, AIFF, FLAC, Ogg or MP3 file in mono or stereo");
  const auto frames = size_t(format.frames);
  rate = format.samplerate;
  const size_t longest = size_t(rate) * 600;
  std::vector<float> sound;
  if ((format.format & SF_FORMAT_TYPEMASK) == SF_FORMAT_MPEG) {
    sound = ReadMp3(path, longest);
  } else if (frames <= longest) {
    sound.resize(frames * 2);
    // Fewer frames than the header promises mean a damaged file; the empty vector leads to the
    // exception below.
    if (sf_readf_float(file.get(), sound.data(), format.frames) < format.frames) sound.clear();
    // Spreads mono to both channels within the same vector. It has to start at the end, or it
    // would overwrite samples that it hasn't read yet.
    if (format.channels == 1)
      for (size_t i = sound.size() / 2; i-- > 0;) sound[i * 2 + 1] = sound[i * 2] = sound[i];
  }
  if (sound.empty()) throw std::runtime_error("damaged, empty or longer than ten minutes");
  constexpr float kMusic = -25, kJoy = -17;  // as loud as recipes get
  const float loudest = GainTo(path.find("Audio/BGM/") == path.npos ? kJoy : kMusic, sound, rate);
  // Recordings are made softer if necessary, but not louder. With a peak of 1, the factor is at
  // most 0.55.
  const float gain = std::min({1.f, loudest, kCeiling / Peak(sound)});
  for (float& v : sound) v *= gain;
  return sound;
}

}  // namespace

std::string MakeSound(const std::string& path) {
  // The rate of recipes; ReadRecording replaces it by that of the file, so it must run before the
  // sox command is put together.
  int rate = kRate;
  const bool recipe = path.ends_with(".sound") || path.ends_with(".music");
  const std::vector<float> sound = recipe ? Score(ReadWhole(path)).Play() : ReadRecording(path, rate);
  std::string raw(reinterpret_cast<const char*>(sound.data()), sound.size() * sizeof(float));
  // Always writes two channels, because a single one would be played more softly.
  return Run({"sox", "-R", "-t", "f32", "-r", std::to_string(rate), "-c", "2", "-", "-t", "vorbis", "-C", "2", "-"},
             raw);
}
