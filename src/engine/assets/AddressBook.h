#pragma once

#include "engine/assets/AssetOperation.h"
#include "engine/assets/Catalogue.h"
#include "engine/Engine.h"

namespace Quorvel {

// Which assets an address or a label means, in whatever case. Catalogues below assets/addresses say what
// ships; a server's newer version of it takes its place, if it is of the same kind.
class AddressBook {
 public:
  using List = std::vector<const AddressedAsset*>;
  explicit AddressBook(Engine& engine) : engine_(engine) {}

  // --- what ships ---
  std::vector<std::string> Catalogues() const;
  bool HasChanged(const std::string& catalogue) const;  // on the disk, since it was read
  [[nodiscard]] std::expected<void, std::string> Read(const std::string& catalogue);
  // For each picture of an atlas "atlas_name".
  void AddPictureLabels(AddressedAsset& atlas) const;

  // After each change. Points into what a server has until the next call.
  void Index(std::vector<AddressedAsset>& served);

  const List& All() const { return assets_; }  // the newest of each address
  std::vector<std::string> Keys() const;       // addresses and labels
  const List& Find(const std::string& key) const;
  std::set<const AddressedAsset*> FindAll(const std::vector<std::string>& keys, AssetError& error) const;
  // The one at that address, else the first with that label; none when no catalogue has the key.
  const AddressedAsset* Choose(const std::string& key) const;

 private:
  struct Catalogue {
    std::string Text;
    std::vector<AddressedAsset> Assets;
  };
  std::filesystem::path Folder() const { return engine_.Options().Assets / "addresses"; }

  Engine& engine_;
  std::map<std::string, Catalogue> catalogues_;
  List assets_;
  std::unordered_map<std::string, List> byKey_;  // in lower case
};

}  // namespace Quorvel
