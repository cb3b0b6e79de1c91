/*
 * Keeps the shipped catalogues and an index from addresses and labels to assets. Read parses one
 * catalogue file and stores it; Index then merges the stored ones with what a server has and
 * rebuilds the lookup that Find, FindAll and Choose use. The index holds pointers into the
 * catalogues, so Index must run after each Read before anything is looked up.
 */
#include "engine/assets/AddressBook.h"

#include "base/Files.h"
#include "base/Records.h"
#include "base/Text.h"
#include "engine/render/SpriteLibrary.h"

namespace Quorvel {
namespace {

struct CatalogueFile {
  std::vector<AddressedAsset> Assets;
};

}  // namespace

std::vector<std::string> AddressBook::Catalogues() const {
  std::vector<std::string> names;
  // With an error code, a missing folder gives an empty list instead of an exception.
  std::error_code ignored;
  for (const auto& file : std::filesystem::directory_iterator(Folder(), ignored)) {
    if (file.path().extension() == ".json") names.push_back(file.path().stem().string());
  }
  // A directory is listed in no certain order.
  std::ranges::sort(names);
  return names;
}

// Compares the whole text. A file that can't be read counts as unchanged.
bool AddressBook::HasChanged(const std::string& catalogue) const {
  const auto text = Files::Read(Folder() / (catalogue + ".json"));
  const auto known = catalogues_.find(catalogue);
  return text && (known == catalogues_.end() || *text != known->second.Text);
}

// Stores the catalogue only after parsing and checking have succeeded, so a broken file leaves the
// earlier one in place.
std::expected<void, std::string> AddressBook::Read(const std::string& catalogue) {
  const std::filesystem::path file = Folder() / (catalogue + ".json");
  auto text = Files::Read(file);
  if (!text) return std::unexpected(text.error());
  const auto json = Json::Parse(*text, Json::Comments::Allow);
  if (!json) return std::unexpected(fmt::format("{}: {}", file.string(), json.error().ToText()));
  const JsonRules rules{.EnumsAsNames = true, .UnknownMembersAreProblems = true};
  Reading reading(rules);
  CatalogueFile read;
  FromJson(*json, read, reading);
  if (!reading.Problems.empty()) {
    return std::unexpected(fmt::format("{}: {}", file.string(), fmt::join(reading.Problems, "; ")));
  }
  for (AddressedAsset& asset : read.Assets) AddPictureLabels(asset);
  catalogues_[catalogue] = {std::move(*text), std::move(read.Assets)};
  return {};
}

void AddressBook::AddPictureLabels(AddressedAsset& atlas) const {
  // An atlas "icons" with a picture "coin" gets the label "icons_coin".
  if (atlas.What != AddressedAsset::Kind::Atlas) return;
  for (const auto& [picture, sprite] : engine_.System<SpriteLibrary>().Folder(atlas.Source)->Sprites)
    atlas.Labels.push_back(fmt::format("{}_{}", atlas.Address, picture));
}

void AddressBook::Index(std::vector<AddressedAsset>& served) {
  std::unordered_map<std::string, AddressedAsset*> newest;
  assets_.clear();
  byKey_.clear();
  for (AddressedAsset& asset : served) {
    asset.Shipped = nullptr;
    // If the server lists an address twice, the first one counts.
    if (newest.emplace(LowerCase(asset.Address), &asset).second) assets_.push_back(&asset);
  }
  for (const auto& [name, catalogue] : catalogues_) {
    for (const AddressedAsset& asset : catalogue.Assets) {
      const auto newer = newest.find(LowerCase(asset.Address));
      if (newer == newest.end()) {
        assets_.push_back(&asset);
      } else if (newer->second->What != asset.What) {  // as another release wants it
        // The shipped asset takes the place of a served one of another kind.
        std::ranges::replace(assets_, newer->second, &asset);
      } else {
        // The served asset counts and remembers the shipped one, which callers can fall back on.
        newer->second->Shipped = &asset;
      }
    }
  }
  for (const AddressedAsset* asset : assets_) {
    // A set, so an asset whose address and label are equal is listed once under that key.
    std::set<std::string> keys{LowerCase(asset->Address)};
    for (const std::string& label : asset->Labels) keys.insert(LowerCase(label));
    // Labels of the shipped version lead to the newer one as well.
    if (asset->Shipped)
      for (const std::string& label : asset->Shipped->Labels) keys.insert(LowerCase(label));
    for (const std::string& key : keys) byKey_[key].push_back(asset);
  }
}

std::vector<std::string> AddressBook::Keys() const {
  std::set<std::string> keys;
  for (const AddressedAsset* asset : assets_) {
    keys.insert(asset->Address);
    keys.insert(asset->Labels.begin(), asset->Labels.end());
  }
  return {keys.begin(), keys.end()};
}

const AddressBook::List& AddressBook::Find(const std::string& key) const {
  // Lets Find return a reference even for an unknown key.
  static const List none;
  const auto found = byKey_.find(LowerCase(key));
  return found == byKey_.end() ? none : found->second;
}

std::set<const AddressedAsset*> AddressBook::FindAll(const std::vector<std::string>& keys,
                                                     AssetError& error) const {
  std::set<const AddressedAsset*> all;
  std::set<const List*> added;  // a catalogue may give an asset the same label many times
  for (const std::string& key : keys) {
    const List& found = Find(key);
    // Reports an unknown key but goes on with the others; with several unknown ones, the last is
    // kept.
    if (found.empty()) error = {fmt::format("no catalogue has the key \"{}\"", key), key};
    if (added.insert(&found).second) all.insert(found.begin(), found.end());
  }
  return all;
}

const AddressedAsset* AddressBook::Choose(const std::string& key) const {
  const List& found = Find(key);
  // An address wins over a label, even if the labelled asset comes first in the list.
  const auto named = std::ranges::find_if(
      found, [&](const AddressedAsset* asset) { return LowerCase(asset->Address) == LowerCase(key); });
  if (named != found.end()) return *named;
  return found.empty() ? nullptr : found.front();
}

RECORD(CatalogueFile, (Assets, As("assets")))

}  // namespace Quorvel
