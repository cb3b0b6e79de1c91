#include <gtest/gtest.h>
#include <zlib.h>

#include <condition_variable>

#include "base/Crypto.h"
#include "base/Files.h"
#include "base/WebClient.h"
#include "engine/assets/AddressSystem.h"
#include "engine/render/SpriteRenderer.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/HttpServer.h"

using namespace Quorvel;

namespace {

struct NamedPictures : DataAsset {
  COMPONENT_BODY(NamedPictures)
 public:
  std::string Folder;
  std::vector<SpriteRef> Pictures;
};
DATA_ASSET(NamedPictures, FIELDS(Folder, Pictures))

// Waits only a second for a silent file, so that the test needn't either, and can keep an answer back.
class TestWeb : public IWeb {
 public:
  std::uint64_t Send(WebRequest request, std::function<void(WebAnswer)> done) override {
    const auto isFor = [&](const std::string& file) {
      return !file.empty() && request.Address.ends_with(file);
    };
    if (isFor(Silent)) request.TimeoutSeconds = 1;
    if (isFor(Late)) {
      done = [this, done = std::move(done)](const WebAnswer& answer) {
        Deliver = [done, answer] { done(answer); };
      };
    }
    return web_.Send(std::move(request), std::move(done));
  }
  void Abort(std::uint64_t request) override { web_.Abort(request); }
  void Frame() override { web_.Frame(); }
  std::string Silent, Late;
  std::function<void()> Deliver;  // what was late

 private:
  WebClient web_;
};

// A game that ships a badge, and a server that corrects it and has a season.
class ServedContentTest : public testing::Test {
 protected:
  using Reply = HttpServer::Reply;

  ServedContentTest() : folder_(std::filesystem::temp_directory_path() / fmt::format("served-{}", getpid())) {
    Write("assets/addresses/main.json", R"({ "assets": [
      { "address": "badge", "kind": "Sprite", "source": "badges/oak", "labels": ["badges"] } ] })");
    Write("assets/templates/gift.json", R"({ "name": "gift" })");
    Write("secret.png", "");
    Start();
  }
  ~ServedContentTest() override { std::filesystem::remove_all(folder_); }

  void Write(const std::string& file, std::string_view text) {
    ASSERT_TRUE(Files::Write(folder_ / file, text));
  }

  // The program, from its start on.
  void Start() {
    engine_.reset();
    engine_.emplace(EngineOptions{.Assets = folder_ / "assets"});
    engine_->System<SpriteLibrary>().Add(MakeSprite("badges/oak", Picture(4, 4)));
    system_ = &engine_->System<AddressSystem>();
    system_->OnError = [this](const AssetOperation&, const AssetError& error) { error_ = error.Text; };
    system_->Connect(web_, server_.Address(""), Kept(),
                     {{"Pictures", {"NamedPictures", {"pictures"}, true}}});
    Wait(system_->Initialize());
  }
  std::filesystem::path Kept() const { return folder_ / "kept"; }

  void Frame() {
    web_.Frame();
    engine_->Step(0.01);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  AssetOperation Wait(AssetOperation operation) {
    while (!operation.IsDone()) Frame();
    return operation;
  }

  // --- the server ---
  std::string Serve(const std::string& bytes, const std::string& ending) {
    const std::string name = Crypto::Hex(Crypto::Md5(bytes)) + ending;
    const std::lock_guard guard(lock_);
    files_["/" + name] = {.Body = bytes};
    return name;
  }
  void Spoil(const std::string& name, const std::function<void(Reply&)>& change) {
    const std::lock_guard guard(lock_);
    change(files_["/" + name]);
  }
  std::string Page(std::uint8_t shade) {
    std::vector<std::uint8_t> pixels(8 * 8 * 4, shade);
    std::string packed(compressBound(pixels.size()), 0);
    uLongf size = packed.size();
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, pixels.data(), pixels.size());
    packed.resize(size);
    return Serve(packed, ".z");
  }
  static std::string PageEntry(const std::string& file, std::size_t size) {
    return fmt::format(R"({{"file":"{}","width":8,"height":8,"size":{}}})", file, size);
  }
  void PublishText(const std::string& catalogue) {
    const std::string name = Serve(catalogue, ".json");
    const std::lock_guard guard(lock_);
    files_["/newest.json"] = {.Body = fmt::format(R"({{"catalogue":"{}"}})", name)};
  }
  // The badge and the season in that shade, each on a page of its own.
  void Publish(std::uint8_t shade) {
    badge_ = Page(shade);
    season_ = Page(static_cast<std::uint8_t>(shade + 100));
    const auto entry = [this](const std::string& file) {
      return PageEntry(file, files_["/" + file].Body.size());
    };
    PublishText(fmt::format(
        R"({{"assets":[{{"address":"Badge","kind":"Sprite","source":"new/badges/oak"}},
                       {{"address":"season/title","kind":"Sprite","source":"new/season/title","labels":["season"]}},
                       {{"address":"season/all","kind":"Atlas","source":"new/season","labels":["season"]}},
                       {{"address":"table","kind":"Data","source":"Pictures"}}],
             "atlases":[{},{}],
             "sprites":[{{"name":"new/badges/oak","atlas":0,"area":[0,0,8,8],"size":[8,8]}},
                        {{"name":"new/season/title","atlas":1,"area":[0,0,8,8],"size":[8,8]}}],
             "data":{{"Pictures":{{"class":"NamedPictures","set":{{"pictures":["new/badges/oak","badges/oak"]}}}}}}}})",
        entry(badge_), entry(season_)));
  }
  int CountRequests(const std::string& name) const {
    return static_cast<int>(std::ranges::count(server_.Requests(), "/" + name, &HttpServer::Request::Path));
  }

  // --- the game ---
  OperationStatus Update() {
    const auto changed = Wait(system_->CheckCatalogues()).Result<std::vector<std::string>>();
    return changed.empty() ? OperationStatus::None : Wait(system_->UpdateCatalogues(changed)).Status();
  }
  // The page on which the picture at the address lies: a shipped one has the picture's own name.
  std::string PageOf(const std::string& address) {
    const auto sprite = Wait(system_->Load(address)).Result<SpriteRef>();
    return sprite ? sprite->Source->Name() : "";
  }
  std::int64_t SizeOf(const std::string& key) {
    return Wait(system_->DownloadSize({key})).Result<std::int64_t>();
  }

  const std::filesystem::path folder_;
  std::mutex lock_;
  std::map<std::string, Reply> files_;
  HttpServer server_{[this](const HttpServer::Request& request) {
    const std::lock_guard guard(lock_);
    const auto found = files_.find(request.Path);
    return found == files_.end() ? Reply{.Status = 404} : found->second;
  }};
  TestWeb web_;
  std::optional<Engine> engine_;
  AddressSystem* system_ = nullptr;
  std::string error_, badge_, season_;
};

}  // namespace

TEST_F(ServedContentTest, BringsCorrectionsAtOnceAndTheRestWhenItIsWanted) {
  EXPECT_EQ(Update(), OperationStatus::None);  // the server has nothing yet
  EXPECT_FALSE(std::filesystem::exists(Kept()));
  Publish(1);
  EXPECT_EQ(Update(), OperationStatus::Succeeded);
  EXPECT_EQ(PageOf("badge"), badge_);
  EXPECT_TRUE(system_->HasKey("badges"));  // the label of the shipped one
  EXPECT_EQ(CountRequests(season_), 0);
  EXPECT_EQ(SizeOf("season"), static_cast<std::int64_t>(files_["/" + season_].Body.size()));
  EXPECT_EQ(Wait(system_->Download({"season"})).Status(), OperationStatus::Succeeded);
  EXPECT_EQ(SizeOf("season"), 0);

  // As they are copied, put together and listed.
  SceneObject& shown = engine_->CreateObject("shown");
  shown.Add<SpriteRenderer>().SetSprite(Wait(system_->Load("season/title")).Result<SpriteRef>());
  EXPECT_EQ(Clone(shown).Get<SpriteRenderer>()->GetSprite()->Source->Name(), season_);
  EXPECT_EQ(Wait(system_->Load("season/all")).Result<AtlasRef>()->Find("title")->Source->Name(), season_);
  const auto table = std::dynamic_pointer_cast<NamedPictures>(
      Wait(system_->Load("table")).Result<std::shared_ptr<DataAsset>>());
  ASSERT_TRUE(table);
  EXPECT_EQ(table->Pictures.front()->Source->Name(), badge_);

  Start();  // and without any network
  const std::size_t requests = server_.Requests().size();
  EXPECT_EQ(PageOf("badge"), badge_);
  EXPECT_EQ(PageOf("season/title"), season_);
  EXPECT_EQ(server_.Requests().size(), requests);
  EXPECT_EQ(Update(), OperationStatus::None);

  Wait(system_->ClearCache({"season"}));
  EXPECT_GT(SizeOf("season"), 0);
  EXPECT_EQ(PageOf("season/title"), season_);  // fetched anew
}

// What is published for one release reaches players of others, too.
TEST_F(ServedContentTest, LeavesWhatShipsWhereAnotherReleaseLacksItOrWantsItOtherwise) {
  Write("assets/addresses/main.json", R"({ "assets": [
      { "address": "all", "kind": "Atlas", "source": "badges" },
      { "address": "sky", "kind": "Texture", "source": "badges/elm" } ] })");
  Start();
  engine_->System<SpriteLibrary>().Add(MakeSprite("badges/elm", Picture(4, 4)));
  const std::string page = Page(1);
  PublishText(fmt::format(
      R"({{"assets":[{{"address":"all","kind":"Atlas","source":"new/all"}},
                     {{"address":"Sky","kind":"Sprite","source":"new/all/oak"}}],
           "atlases":[{}],"sprites":[{{"name":"new/all/oak","atlas":0,"area":[0,0,8,8],"size":[8,8]}}]}})",
      PageEntry(page, files_["/" + page].Body.size())));
  ASSERT_EQ(Update(), OperationStatus::Succeeded);
  EXPECT_EQ(PageOf("all[oak]"), page);
  EXPECT_EQ(PageOf("all[elm]"), "badges/elm");
  EXPECT_TRUE(Wait(system_->Load("sky")).Result<TextureRef>());
}

TEST_F(ServedContentTest, KeepsWhatIsGoodUntilAllThatIsNewerIsHere) {
  Publish(1);
  ASSERT_EQ(Update(), OperationStatus::Succeeded);
  ASSERT_EQ(Wait(system_->Download({"season"})).Status(), OperationStatus::Succeeded);
  const std::string oldBadge = badge_, oldSeason = season_;
  Publish(2);  // the badge's new page is sound, the season's is not

  const Reply sound = files_["/" + season_];
  const std::pair<std::string, std::function<void(Reply&)>> cases[] = {
      {"404", [](Reply& reply) { reply.Status = 404; }},
      {"cut short", [](Reply& reply) { reply.CutAfter = 5; }},
      {"shorter", [](Reply& reply) { reply.Body.resize(5); }},
      {"other bytes", [](Reply& reply) { reply.Body.back() ^= 1; }},
      {"endless", [](Reply& reply) { reply.IsEndless = true; }},
      {"silent", [](Reply& reply) { reply.IsSilent = true; }},
      {"no room", [](Reply&) {}},
  };
  for (const auto& [name, spoil] : cases) {
    SCOPED_TRACE(name);
    Spoil(season_, spoil);
    web_.Silent = name == "silent" ? season_ : "";
    const std::filesystem::path inTheWay = Kept() / (season_ + ".new");
    if (name == "no room") std::filesystem::create_directories(inTheWay);
    error_.clear();
    EXPECT_EQ(Update(), OperationStatus::Failed);
    EXPECT_NE(error_.find(season_), std::string::npos) << error_;
    for (int start = 0; start < 2; ++start) {
      EXPECT_EQ(PageOf("badge"), oldBadge);
      EXPECT_EQ(PageOf("season/title"), oldSeason);
      if (start == 0) Start();
    }
    std::filesystem::remove(inTheWay);
    Spoil(season_, [&](Reply& reply) { reply = sound; });
  }
  EXPECT_EQ(Update(), OperationStatus::Succeeded);
  EXPECT_EQ(PageOf("badge"), badge_);
  EXPECT_EQ(PageOf("season/title"), season_);
  EXPECT_EQ(CountRequests(badge_), 1);
}

TEST_F(ServedContentTest, FetchesWhatANewerCatalogueWantsMeanwhile) {
  Publish(1);
  ASSERT_EQ(Update(), OperationStatus::Succeeded);
  web_.Late = season_;
  const AssetOperation download = system_->Download({"season"});
  while (!web_.Deliver) Frame();
  Publish(2);
  EXPECT_EQ(Update(), OperationStatus::Succeeded);
  web_.Deliver();
  EXPECT_EQ(Wait(download).Status(), OperationStatus::Succeeded);
  EXPECT_EQ(SizeOf("season"), 0);
}

TEST_F(ServedContentTest, ANewerCatalogueWaitsAlsoForWhatThePlayerGetsMeanwhile) {
  Publish(1);
  ASSERT_EQ(Update(), OperationStatus::Succeeded);
  Publish(2);
  web_.Late = badge_;
  const auto changed = Wait(system_->CheckCatalogues()).Result<std::vector<std::string>>();
  const AssetOperation update = system_->UpdateCatalogues(changed);
  while (!web_.Deliver) Frame();
  EXPECT_EQ(Wait(system_->Download({"season"})).Status(), OperationStatus::Succeeded);  // the older one
  web_.Deliver();
  EXPECT_EQ(Wait(update).Status(), OperationStatus::Succeeded);
  EXPECT_EQ(SizeOf("season"), 0);
}

TEST_F(ServedContentTest, MendsWhatTheDiskHasDamaged) {
  Publish(1);
  ASSERT_EQ(Update(), OperationStatus::Succeeded);
  ASSERT_EQ(Wait(system_->Download({"season"})).Status(), OperationStatus::Succeeded);
  const std::string catalogue = Json::Parse(files_["/newest.json"].Body)->Find("catalogue")->Text();

  Write("kept/" + badge_, std::string(files_["/" + badge_].Body.size(), 0));
  Start();
  EXPECT_EQ(PageOf("badge"), "badges/oak");  // what ships
  EXPECT_EQ(Update(), OperationStatus::Succeeded);
  EXPECT_EQ(PageOf("badge"), badge_);

  for (const std::string& file : {badge_, season_})
    std::filesystem::last_write_time(Kept() / file,
                                     std::filesystem::file_time_type::clock::now() - std::chrono::days(30));
  Write("kept/" + catalogue, "{");
  Complaints complaints;
  Start();
  EXPECT_NE(complaints.Take().find(catalogue), std::string::npos);
  EXPECT_EQ(PageOf("badge"), "badges/oak");
  EXPECT_EQ(Update(), OperationStatus::Succeeded);
  EXPECT_EQ(PageOf("season/title"), season_);
  EXPECT_EQ(CountRequests(season_), 1);

  Write("kept/older.z", "");
  std::filesystem::resize_file(Kept() / "older.z", 600 << 20);
  Start();
  EXPECT_FALSE(std::filesystem::exists(Kept() / "older.z"));
  EXPECT_EQ(PageOf("season/title"), season_);
}

TEST_F(ServedContentTest, TakesNoEndlessRoomWhileNoCatalogueCounts) {
  Write("kept/unused.z", "");
  Start();
  EXPECT_TRUE(std::filesystem::exists(Kept() / "unused.z"));  // the next catalogue may want it
  std::filesystem::resize_file(Kept() / "unused.z", 600 << 20);
  Start();
  EXPECT_FALSE(std::filesystem::exists(Kept() / "unused.z"));
}

TEST_F(ServedContentTest, RefusesCataloguesThatWantMoreThanPictures) {
  const std::string page = Page(1);
  const std::string atlas = PageEntry(page, files_["/" + page].Body.size());
  const auto picture = [](const char* name) {
    return fmt::format(R"({{"name":"{}","atlas":0,"area":[0,0,8,8],"size":[8,8]}})", name);
  };
  const std::string many = [&] {
    std::string all = PageEntry(page, 16 << 20);
    for (int i = 0; i < 16; ++i) all += "," + PageEntry(page, 16 << 20);
    return all;
  }();
  const auto sized = [&](int width, int height) {
    return fmt::format(R"({{"file":"{}","width":{},"height":{},"size":9}})", page, width, height);
  };
  const std::tuple<std::string, std::string, std::string> cases[] = {
      {atlas, picture("badges/oak"), "badges/oak"},  // a shipped one
      {atlas, picture("new/../x") + "," + picture("cards/back"), "cards/back"},
      {PageEntry("../secret.png", 9), "", "secret"},
      {PageEntry(std::string(32, '0') + "/z", 9), "", "/z"},
      {PageEntry(page, (16 << 20) + 1), "", "page"},
      {PageEntry(page, 0), "", "page"},
      {many, "", "room"},
      {sized(8192, 8192), "", "impossible"},
      {sized(1, 64), "", "impossible"},  // small screens take half of a page
      {sized(64, 1), "", "impossible"},
  };
  for (const auto& [atlases, sprites, reason] : cases) {
    PublishText(fmt::format(R"({{"atlases":[{}],"sprites":[{}]}})", atlases, sprites));
    EXPECT_EQ(Update(), OperationStatus::Failed) << reason;
    EXPECT_NE(error_.find(reason), std::string::npos) << error_;
  }
  PublishText("[" + std::string(5 << 20, ' ') + "]");
  EXPECT_EQ(Update(), OperationStatus::Failed);
  for (const char* list : {"", "{", R"({"catalogue":"../../secret.json"})", R"({"catalogue":7})"}) {
    Spoil("newest.json", [&](Reply& reply) { reply.Body = list; });
    EXPECT_EQ(Update(), OperationStatus::None) << list;
  }
}

// So that newer programs can share the server, and no table or file of the device is within reach.
TEST_F(ServedContentTest, LeavesOutAddressesThatThisProgramDoesNotKnow) {
  const auto table = [](const char* fields) {
    return fmt::format(
        R"({{"data":{{"Pictures":{{"class":"NamedPictures","set":{{{}}}}},"Other":{{"class":"NamedPictures","set":{{}}}}}},)",
        fields);
  };
  const std::pair<std::string, std::string> cases[] = {
      {"{", R"("kind":"Scene","source":"badges/oak")"},
      {"{", R"("source":"badges/oak")"},
      {"{", R"("kind":"Sprite","source":"badges/elm")"},
      {"{", R"("kind":"Sprite","source":"new/badges/elm")"},
      {"{", R"("kind":"Atlas","source":"new/badges")"},
      {"{", R"("kind":"Texture","source":"../secret.png")"},
      {"{", R"("kind":"Template","source":"../templates/gift")"},
      {"{", R"("kind":"Sound","source":"../secret")"},
      {table(""), R"("kind":"Data","source":"Other")"},
      {table(R"("folder":"/etc")"), R"("kind":"Data","source":"Pictures")"},
      {table(R"("pictures":["new/badges/elm"])"), R"("kind":"Data","source":"Pictures")"},
      {table(R"("pictures":["badges/elm"])"), R"("kind":"Data","source":"Pictures")"},
  };
  for (const auto& [start, asset] : cases) {
    PublishText(start + fmt::format(R"("assets":[{{"address":"odd",{}}},)", asset) +
                R"({"address":"gift","kind":"Template","source":"gift"}]})");
    EXPECT_EQ(Update(), OperationStatus::Succeeded) << asset;
    EXPECT_FALSE(system_->HasKey("odd")) << asset;
    EXPECT_TRUE(Wait(system_->Load("gift")).Result<TemplateRef>());
  }

  // Each of many atlases with all pictures, and each of many addresses with a copy of the table.
  const std::string page = Page(1);
  std::string assets, pictures;
  for (int i = 0; i < 1000; ++i) {
    assets += fmt::format(R"({{"address":"all{0}","kind":"Atlas","source":"new/all"}},)"
                          R"({{"address":"table{0}","kind":"Data","source":"Pictures"}},)",
                          i);
    pictures += fmt::format(R"({{"name":"new/all/{}","atlas":0,"area":[0,0,8,8],"size":[8,8]}},)", i);
  }
  assets.pop_back();
  pictures.pop_back();
  PublishText(table("") + fmt::format(R"("assets":[{}],"atlases":[{}],"sprites":[{}]}})", assets,
                                      PageEntry(page, files_["/" + page].Body.size()), pictures));
  EXPECT_EQ(Update(), OperationStatus::Succeeded);
  for (const char* kind : {"all", "table"}) {
    EXPECT_TRUE(system_->HasKey(fmt::format("{}0", kind)));
    EXPECT_FALSE(system_->HasKey(fmt::format("{}999", kind)));
  }
}
