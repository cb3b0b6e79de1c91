/*
 * Reads the file of a server's catalogue and turns it into a ServerCatalogue or an error text. The
 * checks run from the whole to the parts: the hash, the JSON, the pictures and the page limits
 * come first, and a failure there refuses the catalogue. After that each asset is judged alone,
 * and one that fails is left out while the rest stay. PictureFinder links an asset to its pages by
 * their places in the list of atlases, so Pages must keep the order of that list.
 */
#include "engine/assets/Catalogue.h"

#include "base/Crypto.h"
#include "base/Files.h"
#include "base/Records.h"
#include "engine/assets/ContentFiles.h"
#include "engine/render/PackedArt.h"

namespace Quorvel {
namespace {

bool IsNew(std::string_view picture) { return picture.starts_with(ServerCatalogue::NewPicture); }

std::string Check(const PackedArt& art) {
  std::size_t all = 0;
  for (const PackedArt::Page& page : art.Atlases) {
    const auto size = static_cast<std::size_t>(page.Size);
    // Capping each size keeps the sum meaningful when a size is absurdly large. Sixteen pages of
    // 16 MiB make exactly 256 MiB and still pass; a further one doesn't.
    all += std::min(size, ServerCatalogue::LongestPages);
    if (!ContentFiles::IsName(page.File, ".z") || size == 0 || size > ServerCatalogue::LongestPage)
      return fmt::format("\"{}\" is no page", page.File);
  }
  if (all > ServerCatalogue::LongestPages) return "its pages take too much room";
  for (const PackedArt::Picture& picture : art.Sprites)
    if (!IsNew(picture.Name)) return fmt::format("\"{}\" may not be replaced", picture.Name);
  return {};
}

// Looks for the pictures of an asset. False when it names a new one that doesn't exist.
class PictureFinder {
 public:
  // Needs art that has passed Check: then every name in pages_ is a new one, and a name that isn't
  // found there is either shipped or an error.
  explicit PictureFinder(const PackedArt& art) {
    for (const PackedArt::Picture& picture : art.Sprites)
      pages_[picture.Name] = static_cast<std::size_t>(picture.Atlas);
  }

  bool Find(AddressedAsset& asset, const std::string& name) const {
    const auto found = pages_.find(name);
    if (found != pages_.end()) asset.Pages.insert(found->second);
    // A shipped picture has no page here, so its name is noted for others to look up and the
    // search still succeeds.
    if (!IsNew(name)) asset.Pictures.push_back(name);
    return !IsNew(name) || found != pages_.end();
  }
  bool FindFolder(AddressedAsset& asset) {
    // The stroke at the end keeps neighbours apart: "new/ab/" finds "new/ab/x" but not
    // "new/abc/x". As the map is sorted, the matches lie side by side and the first other name
    // ends the loop.
    const std::string start = asset.Source + '/';
    for (auto at = pages_.lower_bound(start); at != pages_.end() && at->first.starts_with(start); ++at) {
      // left_ is shared by all atlases of the catalogue, which is why this method isn't const and
      // one finder must serve the whole Read.
      if (left_ == 0) return false;
      --left_;
      asset.Pages.insert(at->second);
    }
    return !IsNew(start) || !asset.Pages.empty();
  }
  bool FindAll(AddressedAsset& asset, const Json& table) const {
    const auto find = [&](const Json& value) { return FindAll(asset, value); };
    // Walks texts, lists and objects to any depth. A text such as "new/a" has to be a known
    // picture, while "hello" has no stroke and is passed over.
    return (!table.Text().contains('/') || Find(asset, table.Text())) &&
           std::ranges::all_of(table.Items(), find) &&
           std::ranges::all_of(table.Members(), find, &JsonMember::Value);
  }

 private:
  std::map<std::string, std::size_t> pages_;
  std::size_t left_ = ServerCatalogue::MostInAtlases;
};

bool IsAllowed(const Json& table, const ServedTable& rules) {
  const Json& fields = table["set"];
  return table["class"].Text() == rules.Class && fields.IsObject() &&
         std::ranges::all_of(fields.Members(),
                             [&](const JsonMember& field) { return rules.Fields.contains(field.Key); });
}

}  // namespace

std::expected<ServerCatalogue, std::string> ServerCatalogue::Read(const std::filesystem::path& folder,
                                                                  const std::string& name,
                                                                  const ServedTables& tables) {
  const auto fail = [&](std::string_view reason) {
    return std::unexpected(fmt::format("{}: {}", name, reason));
  };
  const auto text = Files::Read(folder / name);
  if (!text) return std::unexpected(text.error());
  // The file is named after the MD5 of its text, so a cut or altered file no longer fits its name.
  if (Crypto::Hex(Crypto::Md5(*text)) + ".json" != name) return fail("it is damaged");
  const auto json = Json::Parse(*text);
  if (!json) return fail(json.error().ToText());
  const auto art = PackedArt::Read(*json);
  if (!art) return fail(art.error());
  if (const std::string problem = Check(*art); !problem.empty()) return fail(problem);

  ServerCatalogue read{.Name = name, .Pictures = art->MakeSprites(folder)};
  for (const PackedArt::Page& page : art->Atlases)
    read.Pages.push_back({page.File, static_cast<std::size_t>(page.Size)});
  PictureFinder finder(*art);
  std::set<std::string> used;  // tables: each asset gets a copy
  const EnumInfo& kinds = *Types::FindEnum(typeid(AddressedAsset::Kind));
  for (const Json& item : (*json)["assets"].Items()) {
    // Has to come before FromJson, which is then given only names that the ENUM below knows.
    if (!kinds.Find(item["kind"].Text())) continue;  // for newer programs
    auto asset = FromJson<AddressedAsset>(item, {.EnumsAsNames = true});
    bool isSound = !asset.Address.empty();
    switch (asset.What) {
      case AddressedAsset::Kind::Sprite:
      case AddressedAsset::Kind::Texture:
        isSound = isSound && finder.Find(asset, asset.Source);
        break;
      case AddressedAsset::Kind::Atlas:
        isSound = isSound && finder.FindFolder(asset);
        break;
      case AddressedAsset::Kind::Data: {
        const auto rules = tables.find(asset.Source);
        isSound = isSound && rules != tables.end() && used.insert(asset.Source).second;
        // Leaves the switch before rules is used, as it may be the end of the map.
        if (!isSound) break;
        asset.Table = (*json)["data"][asset.Source];
        isSound = IsAllowed(asset.Table, rules->second) &&
                  (!rules->second.HasPictures || finder.FindAll(asset, asset.Table["set"]));
        break;
      }
      case AddressedAsset::Kind::Sound:
      // Only the address is checked for these two. They get no pages, so AddressSystem::IsHere
      // counts them as here at once.
      case AddressedAsset::Kind::Template:
        break;
    }
    if (isSound) read.Assets.push_back(std::move(asset));
  }
  return read;
}

using AssetKind = AddressedAsset::Kind;
// These names are the words that "kind" may have in a catalogue. Of the record, only the fields
// listed below come from the JSON; Read itself fills Pages, Pictures and Table.
ENUM(AssetKind, Sprite, Atlas, Texture, Sound, Template, Data)
RECORD(AddressedAsset, (Address, As("address")), (What, As("kind")), (Source, As("source")),
       (Size, As("size")), (Labels, As("labels")))

}  // namespace Quorvel
