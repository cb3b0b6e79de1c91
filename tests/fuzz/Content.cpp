#include <thread>

#include "base/Base64.h"
#include "base/Crypto.h"
#include "base/Files.h"
#include "engine/assets/AddressSystem.h"
#include "engine/render/PackedArt.h"
#include "engine/render/PageReader.h"
#include "presentation/texts/LocalizationManager.h"
#include "tests/fuzz/Fuzz.h"

using namespace Quorvel;
using namespace Quorvel::Fuzz;

namespace {

// A server with one page.
struct PageWeb : IWeb {
  std::uint64_t Send(WebRequest, std::function<void(WebAnswer)> done) override {
    Waiting.push_back(std::move(done));
    return 0;
  }
  void Abort(std::uint64_t) override {}
  void Frame() override {
    for (const auto& done : std::exchange(Waiting, {})) done({.Status = 200, .Body = Page});
  }
  std::string Page;
  std::vector<std::function<void(WebAnswer)>> Waiting;
};

struct Player {
  Engine World{{.Assets = GAME_ASSETS_FOLDER, .Packed = GAME_PACKED_FOLDER}};
  AddressSystem& Content = World.System<AddressSystem>();
  PageWeb Web;

  AssetOperation Wait(AssetOperation operation) {
    while (!operation.IsDone()) {
      Web.Frame();
      World.Step(0.01);
      std::this_thread::yield();
    }
    return operation;
  }
};

}  // namespace

// As it was kept by the last start, then offered once more.
FUZZ(catalogue, IsJson::Yes) {
  static Player& player = *new Player;
  const std::filesystem::path kept = DataFolder() / "content";
  const std::string name = Crypto::Hex(Crypto::Md5(text)) + ".json";
  const auto write = [&](const std::string& file, std::string_view content) {
    return Files::Write(kept / file, content, Files::Readers::Everyone, Files::Flush::Later).has_value();
  };
  Check(write(name, text) && write("newest.json", Json(Json::Object{{"catalogue", name}}).Write()),
        "no disk");
  player.Content.Connect(
      player.Web, "https://files.local", kept,
      {{"Languages", {"LanguageSourceAsset", {"terms"}}},
       {"AvatarsProvider", {"AvatarsProvider", {"ordererAvatars", "playerFrames"}, true}}});
  const Json document = Json::Parse(text).value_or(Json());
  player.Web.Page = Base64::Decode(document["packed"].Text()).value_or("");
  player.Wait(player.Content.Initialize());
  player.Wait(player.Content.UpdateCatalogues({name}));
  std::filesystem::remove(kept / name);

  const Json& assets = document["assets"];
  auto& texts = player.World.System<LocalizationManager>();
  std::vector<AssetOperation> loads;
  for (std::size_t i = 0; i < std::min<std::size_t>(assets.Items().size(), 30); ++i)
    loads.push_back(player.Content.Load(assets.Items()[i]["address"].Text()));
  for (const AssetOperation& load : loads) {
    const auto words = std::dynamic_pointer_cast<LanguageSourceAsset>(
        player.Wait(load).Result<std::shared_ptr<DataAsset>>());
    if (!words) continue;
    texts.SetCorrections(words.get());
    for (const std::string& term : texts.Terms()) texts.TranslatePlural(term, 3);
  }
  auto& library = player.World.System<SpriteLibrary>();
  for (const std::string& picture : library.Names())
    if (picture.starts_with(ServerCatalogue::NewPicture)) library.Remove(picture);
}

// Each page holds what the document has beside them.
FUZZ(pages, IsJson::Yes) {
  const auto json = Json::Parse(text);
  auto art = json ? PackedArt::Read(*json) : std::unexpected(std::string());
  if (!art) return;
  for (PackedArt::Page& page : art->Atlases) page.File = "page";
  static_cast<void>(Files::Write(DataFolder() / "page", Base64::Decode((*json)["packed"].Text()).value_or(""),
                                 Files::Readers::Everyone, Files::Flush::Later));
  for (const auto& [name, sprite] : art->MakeSprites(DataFolder())) {
    const Texture& page = *sprite->Source;
    if (page.Width() * page.Height() > 1 << 20) continue;
    TexturePage::Read(sprite->Source, false);
    if (TexturePage::HasSmallerSizes(page)) TexturePage::Read(sprite->Source, true);
  }
}
