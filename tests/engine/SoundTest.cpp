/*
 * Drives the sound system of a real engine step by step and checks play positions, loudness and
 * complaints against numbers worked out by hand. The fixture writes WAV files that hold one
 * constant value, so any rendered sample shows the volume in force at that moment. A test takes a
 * source from Source(), starts it and moves time on with Step(), or with Level(), which also
 * returns the last rendered sample. Positions follow from the stepped time alone: at 48000 samples
 * a second, 0.05 s are 2400 samples.
 */
#include <gtest/gtest.h>
#include <sndfile.h>

#include "base/Files.h"
#include "base/Log.h"
#include "engine/audio/MusicPlayer.h"
#include "tests/kit/Complaints.h"

using namespace Quorvel;

namespace {

constexpr int Rate = SoundSystem::SampleRate;

// An engine whose packed folder holds a few plain sounds, and what it renders.
class SoundTest : public testing::Test {
 protected:
  // The process id keeps two runs at the same time out of each other's folder. The engine is built
  // last, when the sounds are already on disk; that is why engine_ is an optional.
  SoundTest() : folder_(std::filesystem::temp_directory_path() / fmt::format("sounds-{}", getpid())) {
    std::filesystem::create_directories(folder_ / "sounds");
    Write("tick", 4800, 8192);       // 0.1 s
    Write("music", 6 * Rate, 8192);  // long enough to leave the memory after use
    Write("other", 6 * Rate, 8192);
    engine_.emplace(EngineOptions{.Packed = folder_});
    sound_ = &engine_->System<SoundSystem>();
  }
  ~SoundTest() override { std::filesystem::remove_all(folder_); }

  void Write(const std::string& name, int length, std::int16_t value) {
    SF_INFO info{.samplerate = Rate, .channels = 2, .format = SF_FORMAT_WAV | SF_FORMAT_PCM_16};
    SNDFILE* const file = sf_open((folder_ / "sounds" / (name + ".wav")).c_str(), SFM_WRITE, &info);
    const std::vector<std::int16_t> samples(static_cast<std::size_t>(length) * 2, value);
    // Counts frames, not samples: each frame takes one value for each of the two channels, so the
    // buffer holds twice the length.
    sf_writef_short(file, samples.data(), length);
    sf_close(file);
  }
  SoundSource& Source(const std::string& clip, SoundGroup group = SoundGroup::Effects) {
    auto& source = engine_->CreateObject("source").Add<SoundSource>();
    source.SetClip(sound_->Get(clip));
    source.SetGroup(group);
    return source;
  }
  // The loudness at the end of a step, as a part of the samples in the files.
  float Level(double seconds) {
    float last = 0;
    // 8192 is a quarter of the 16-bit full scale of 32768, so times 4 makes full volume 1. The
    // callback refers to a local variable and has to be taken off before the return.
    sound_->OnRendered = [&](std::span<const float> samples) { last = samples.back() * 4; };
    engine_->Step(seconds);
    sound_->OnRendered = nullptr;
    return last;
  }

  std::filesystem::path folder_;
  std::optional<Engine> engine_;
  SoundSystem* sound_ = nullptr;
};

}  // namespace

TEST_F(SoundTest, PlaysToTheSampleWithoutASoundCard) {
  SoundSource& source = Source("tick");
  EXPECT_DOUBLE_EQ(source.Clip()->Length(), 0.1);
  source.Play();
  engine_->Step(0.05);
  EXPECT_EQ(source.Position(), 2400);
  engine_->Step(0.025);
  EXPECT_EQ(source.Position(), 3600);
  // 0.026 s are 1248 samples but only 1200 are left, so the sound ends within the step and its
  // position returns to the start.
  engine_->Step(0.026);
  EXPECT_FALSE(source.IsPlaying());
  EXPECT_EQ(source.Position(), 0);

  source.SetPitch(2);
  source.SetTime(0.02);  // 0.08 s are left, at twice the speed
  source.Play();
  engine_->Step(0.03);
  EXPECT_TRUE(source.IsPlaying());
  // From 960 on, each rendered sample uses up two of the clip, which leads to 3840. The 960 left
  // last 0.01 s, so the next step of 0.011 s ends the sound.
  EXPECT_EQ(source.Position(), 960 + 2 * 1440);
  engine_->Step(0.011);
  EXPECT_FALSE(source.IsPlaying());

  source.SetPitch(1);
  source.SetLoops(true);
  source.SetPosition(99999);  // held at the last sample
  EXPECT_EQ(source.Position(), 4799);
  source.Play();
  engine_->Step(0.05);
  // 4799 + 2400 = 7199, less one round of 4800.
  EXPECT_EQ(source.Position(), 2399);
  source.Object().SetActive(false);
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SoundTest, PlaysLongSoundsWithoutAGapAlsoWhereTheyBeginAnew) {
  SoundSource& music = Source("music");  // 6 s of the same loudness
  music.SetLoops(true);
  music.Play();
  const float full = Level(0.1);
  float least = 1;
  sound_->OnRendered = [&](std::span<const float> samples) {
    // Keeps the smallest sample of all steps, so a single silent one at a seam would pull it down
    // to 0.
    least = std::min(least, std::ranges::min(samples) * 4);
  };
  // With the 0.1 s of Level() these make 13.4 s. The third step passes the end of the clip at 6 s,
  // the fourth passes it at 12 s.
  for (const double step : {5.5, 0.1, 0.7, 7.0}) engine_->Step(step);
  EXPECT_NEAR(least, full, 0.01);
  EXPECT_EQ(music.Position(), Rate * 14 / 10);  // 13.4 s are two rounds and 1.4 s
  music.SetPosition(5 * Rate);
  music.SetLoops(false);
  engine_->Step(0.9);
  EXPECT_TRUE(music.IsPlaying());
  engine_->Step(0.2);
  EXPECT_FALSE(music.IsPlaying());
}

TEST_F(SoundTest, MixesGroupsByTheirVolumesAndDucksTheMusic) {
  SoundSource& music = Source("music", SoundGroup::Music);
  music.SetLoops(true);
  music.Play();
  const float full = Level(0.1);
  EXPECT_NEAR(full, 1, 0.05);
  EXPECT_TRUE(sound_->SetVolume("SFX", -80));
  EXPECT_NEAR(Level(0.1), full, 0.01);
  // Half the amplitude: 10^(-6.0206 / 20) = 0.5. The first step after a change of volume is not
  // judged, only the one after it.
  EXPECT_TRUE(sound_->SetVolume("Music", -6.0206f));
  Level(0.1);
  EXPECT_NEAR(Level(0.1), full / 2, 0.01);
  sound_->SetVolume("Music", 0);
  sound_->SetVolume("Master", -80);
  Level(0.1);
  // Exactly 0, where -80 dB taken as a plain factor would still let 0.0001 through.
  EXPECT_EQ(Level(0.1), 0);
  sound_->SetVolume("Master", 0);
  EXPECT_FALSE(sound_->SetVolume("Loudness", 0));

  SoundSource& effect = Source("music", SoundGroup::DuckingEffects);  // silent, as SFX still are
  effect.Play();
  Level(0.2);
  // The effect adds nothing audible, so this is the music alone, held down to 0.4 because a
  // ducking source plays, however quiet it is.
  EXPECT_NEAR(Level(0.1), full * 0.4f, 0.01);
  effect.Stop();
  Level(1);
  EXPECT_NEAR(Level(0.1), full, 0.01);
}

TEST_F(SoundTest, CrossFadesMusicAndGoesOnWhereItStopped) {
  auto& player = engine_->CreateObject("music").Add<MusicPlayer>();
  const SoundRef menu = sound_->Get("music"), level = sound_->Get("other");
  player.CrossFadeTo(menu, 0);
  const float full = Level(1);
  player.CrossFadeTo(level, 0.5);
  EXPECT_NEAR(Level(0.25), full, 0.05);  // half of each
  EXPECT_EQ(sound_->PlayingCount(), 2u);
  Level(0.3);
  // 0.25 + 0.3 s are past the fade of 0.5 s, so the old music has stopped and no longer counts as
  // playing.
  EXPECT_EQ(sound_->PlayingCount(), 1u);
  player.CrossFadeTo(menu, 0.5, true);
  SoundSource* source = nullptr;
  for (SoundSource* candidate : player.Object().AllBelow<SoundSource>()) {
    if (candidate->Clip() == menu) source = candidate;
  }
  ASSERT_TRUE(source);
  // What counts is the place where the fade away from it began, not where the fade ended. No step
  // follows the last call, so the position is exact.
  EXPECT_EQ(source->Position(), Rate);  // it had played for one second
}

TEST_F(SoundTest, AMissingOrBrokenSoundIsAShortSilenceReportedOnce) {
  ASSERT_TRUE(Files::Write(folder_ / "sounds" / "broken.wav", "RIFF, but no more"));
  Complaints heard;
  for (const char* name : {"missing", "broken", "missing", "broken"}) {
    SoundSource& source = Source(name);
    source.Play();
    engine_->Step(0.05);
    // The silence that stands in lasts longer than 0.05 s and is over by 0.11 s, so a source with
    // a bad clip still starts and ends like others.
    EXPECT_TRUE(source.IsPlaying());
    engine_->Step(0.06);
    EXPECT_FALSE(source.IsPlaying());
  }
  EXPECT_EQ(heard.TakeAll(), (std::vector<std::string>{"there is no sound \"missing\": it stays silent",
                                                       "sound broken cannot be read and stays silent"}));
}
