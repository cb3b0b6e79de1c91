/*
 * Runs the address system on a small folder of catalogues and templates that each test writes for
 * itself. Requests return operations at once, and stepping the engine is what completes them and
 * calls their handlers, so nearly every check follows a Step. The tests cover loading, scenes,
 * failures and early release, and finally the cache and catalogues that change on disk. Errors the
 * system reports gather in one list of the fixture.
 */
#include <gtest/gtest.h>

#include "base/Files.h"
#include "base/Log.h"
#include "engine/assets/AddressSystem.h"

using namespace Quorvel;

namespace {

class AddressTest : public testing::Test {
 protected:
  // The process id keeps test processes that run side by side out of each other's folder.
  AddressTest() : folder_(std::filesystem::temp_directory_path() / fmt::format("addresses-{}", getpid())) {
    Write("addresses/main.json", R"({ "assets": [
      { "address": "badges__3", "kind": "Atlas", "source": "badges", "size": 300, "labels": ["clubs"] },
      { "address": "clubs/gift", "kind": "Template", "source": "gift", "size": 50, "labels": ["clubs"] },
      { "address": "lost", "kind": "Sprite", "source": "nowhere" } ] })");
    Write("templates/gift.json", R"({ "name": "gift" })");
    Write("templates/scenes/Menu.json", R"({ "children": [ { "name": "map" } ] })");
    engine_.emplace(EngineOptions{.Assets = folder_});
    for (const char* name : {"badges/oak", "badges/rose", "other"}) {
      engine_->System<SpriteLibrary>().Add(MakeSprite(name, Picture(4, 4)));
    }
    system_ = &engine_->System<AddressSystem>();
    system_->OnError = [this](const AssetOperation&, const AssetError& error) { errors_.push_back(error); };
  }
  ~AddressTest() override { std::filesystem::remove_all(folder_); }

  void Write(const std::string& file, std::string_view text) {
    // A failed ASSERT leaves this function alone; the caller goes on.
    ASSERT_TRUE(Files::Write(folder_ / file, text));
  }
  void Initialize() {
    system_->Initialize();
    engine_->Step(0.01);
  }

  std::filesystem::path folder_;
  // Optional, because the folder is filled before the engine is made, and because a test may end
  // the engine early. The system pointer below points into it and must not be used after that.
  std::optional<Engine> engine_;
  AddressSystem* system_ = nullptr;
  std::vector<AssetError> errors_;
};

}  // namespace

TEST_F(AddressTest, LoadsOnALaterFrame) {
  EXPECT_TRUE(system_->Keys().empty());
  Initialize();
  // An atlas brings a key for each of its sprites, and a label is a key as well. The sprite
  // "other" has none, as it lies outside "badges".
  EXPECT_EQ(fmt::format("{}", fmt::join(system_->Keys(), " ")),
            "badges__3 badges__3_oak badges__3_rose clubs clubs/gift lost");

  const AssetOperation atlas = system_->Load("badges__3"), oak = system_->Load("badges__3[oak]"),
                       gift = system_->Instantiate("clubs/gift");
  int completed = 0;
  const Subscription early = atlas.OnCompleted([&](const AssetOperation&) { ++completed; });
  EXPECT_FALSE(atlas.IsDone());
  EXPECT_FALSE(atlas.Result<AtlasRef>());
  engine_->Step(0.01);
  EXPECT_EQ(atlas.Status(), OperationStatus::Succeeded);
  EXPECT_EQ(atlas.Result<AtlasRef>()->Find("rose")->Name, "badges/rose");
  EXPECT_EQ(oak.Result<SpriteRef>()->Name, "badges/oak");
  EXPECT_FALSE(oak.Result<AtlasRef>());  // asked for as something else
  // Subscribing to a finished operation does not call the handler on the spot: the count is still
  // 1 here and reaches 2 with the next step. The second step shows that neither handler is called
  // again.
  const Subscription late = atlas.OnCompleted([&](const AssetOperation&) { ++completed; });
  EXPECT_EQ(completed, 1);
  engine_->Step(0.01);
  engine_->Step(0.01);
  EXPECT_EQ(completed, 2);
  auto own = std::make_shared<int>();
  const std::weak_ptr<int> held = own;  // by a handler that holds the operation, too
  // The operation holds the handler and the handler holds the operation. Unless the handler is
  // dropped once it was called, the two would keep each other alive for ever.
  const Subscription circle = atlas.OnCompleted([atlas, own = std::move(own)](const AssetOperation&) {});
  engine_->Step(0.01);
  EXPECT_TRUE(held.expired());

  const auto object = gift.Result<Handle<SceneObject>>();
  ASSERT_TRUE(object);
  system_->ReleaseInstance(*object);
  engine_->Step(0.01);
  EXPECT_FALSE(object);
  EXPECT_FALSE(gift.IsValid());

  // Operations can outlive the engine; a handler added then is simply not called.
  engine_.reset();
  const Subscription never = atlas.OnCompleted([&](const AssetOperation&) { ++completed; });
  EXPECT_EQ(completed, 2);
}

TEST_F(AddressTest, SwitchesToASceneThatWasLoadedBesideTheOldOne) {
  const Handle<SceneObject> title = engine_->CreateObject("title");
  // With a delay of 1, a step of 0.5 leaves the load half done, and the scene cannot be found
  // before the second half has passed.
  system_->Delay = 1;
  const AssetOperation menu = system_->LoadScene("Menu");
  engine_->Step(0.5);
  EXPECT_DOUBLE_EQ(menu.Progress(), 0.5);
  EXPECT_FALSE(engine_->FindScene("Menu"));
  engine_->Step(0.5);
  ASSERT_TRUE(menu.Result<Handle<SceneObject>>());
  EXPECT_EQ(menu.Result<Handle<SceneObject>>()->Find("Menu/map")->Path(), "Menu/map");
  // The new scene is made active before the old one goes, and the title disappears together with
  // Main.
  engine_->SetActiveScene("Menu");
  engine_->UnloadScene("Main");
  engine_->Step(0.1);
  EXPECT_FALSE(title);
  EXPECT_TRUE(engine_->FindScene("Menu")->Find("Menu")->IsActive());
}

TEST_F(AddressTest, TellsWhatFailedAndAnswersEvenWhenReleasedEarly) {
  Initialize();
  system_->Delay = 1;
  system_->FaultOf = [](const std::string& key) { return key == "clubs/gift" ? "no network" : ""; };
  const AssetOperation unknown = system_->Load("nothing"), lost = system_->Load("lost"),
                       noPicture = system_->Load("badges__3[elm]"), broken = system_->Load("clubs/gift"),
                       timedOut = system_->Load("badges__3");
  std::string answer;
  const Subscription waiting = timedOut.OnCompleted([&](const AssetOperation& operation) {
    answer = fmt::format("valid: {}, done: {}", operation.IsValid(), operation.IsDone());
  });
  engine_->Step(0.5);
  EXPECT_DOUBLE_EQ(broken.Progress(), 0.5);
  system_->Release(timedOut);  // what callers do when their time-out has passed
  // Release marks the operation as done at once, but its waiting handler still gets its answer in
  // the next step, with an operation that is no longer valid.
  EXPECT_TRUE(timedOut.IsDone());
  engine_->Step(0.5);
  EXPECT_EQ(answer, "valid: false, done: true");
  for (const AssetOperation& failed : {unknown, lost, noPicture, broken}) {
    EXPECT_EQ(failed.Status(), OperationStatus::Failed);
  }
  EXPECT_EQ(unknown.Error()->UnknownKey, "nothing");
  EXPECT_EQ(broken.Error()->Text, "no network");
  // One error for each failed load; the released one does not count as an error.
  EXPECT_EQ(errors_.size(), 4u);
}

TEST_F(AddressTest, KnowsWhatIsCachedAndReadsChangedCatalogues) {
  Initialize();
  const auto sizeOf = [&](const std::vector<std::string>& keys) {
    const AssetOperation size = system_->DownloadSize(keys);
    engine_->Step(0.01);
    return size.Result<std::int64_t>();
  };
  EXPECT_EQ(sizeOf({"clubs"}), 0);
  system_->ClearCache({"clubs"});
  // The atlas has 300 and the gift 50. Both keys lead to the gift, yet the sum is 350 and not 400.
  EXPECT_EQ(sizeOf({"clubs", "clubs/gift"}), 350);  // what two keys share counts once
  system_->Download({"badges__3"});
  // With the atlas downloaded again, the 50 of the gift are all that is missing.
  EXPECT_EQ(sizeOf({"clubs"}), 50);

  const auto changed = [&] {
    const AssetOperation check = system_->CheckCatalogues();
    engine_->Step(0.01);
    return check.Result<std::vector<std::string>>();
  };
  EXPECT_TRUE(changed().empty());
  Write("addresses/main.json", R"({ "assets": [ { "address": "new", "source": "other" } ] })");
  // The check only names the catalogue that changed; its new keys arrive with UpdateCatalogues.
  ASSERT_EQ(changed(), std::vector<std::string>{"main"});
  system_->UpdateCatalogues({"main"});
  engine_->Step(0.01);
  EXPECT_EQ(system_->Keys(), std::vector<std::string>{"new"});

  // The misspelt field is on purpose: a catalogue that cannot be read must fail as a whole and
  // leave the loaded keys alone.
  Write("addresses/main.json", R"({ "assets": [ { "adress": "typo" } ] })");
  const AssetOperation update = system_->UpdateCatalogues({"main"});
  engine_->Step(0.01);
  EXPECT_EQ(update.Status(), OperationStatus::Failed);
  EXPECT_TRUE(system_->HasKey("new"));  // the old one stays
}
