#pragma once

#include <expected>
#include <set>

#include "engine/render/Sprite.h"

namespace Quorvel {

// What a catalogue says about one address.
struct AddressedAsset {
  enum class Kind { Sprite, Atlas, Texture, Sound, Template, Data };
  std::string Address;
  Kind What = Kind::Sprite;
  std::string Source;  // the picture, folder of pictures, picture or its file, sound, template or data table
  std::int64_t Size = 0;            // bytes to download
  std::vector<std::string> Labels;  // further keys, which several assets may share

  // --- from a server ---
  std::set<std::size_t> Pages;              // places in its catalogue
  std::vector<std::string> Pictures;        // shipped ones that it names
  Json Table;                               // of data
  const AddressedAsset* Shipped = nullptr;  // what the same address shows until the pages are here
};

// A data table that may come from a server, with the class and fields that it may set.
struct ServedTable {
  std::string Class;
  std::set<std::string> Fields;
  bool HasPictures = false;  // texts with a stroke in them name some
};
using ServedTables = std::map<std::string, ServedTable>;

// What a server has: addresses, and the pictures and tables for them. It can name new pictures and those that
// ship, but never replace a shipped one, and nothing else of the device.
struct ServerCatalogue {
  // tools/content/publish.py has the same limits.
  static constexpr std::size_t LongestText = 4 << 20, LongestPage = 16 << 20, LongestPages = 256 << 20;
  static constexpr std::size_t MostInAtlases = 100'000;   // or many atlases of many pictures eat the memory
  static constexpr std::string_view NewPicture = "new/";  // so begin the names of its pictures
  struct Page {
    std::string File;
    std::size_t Size = 0;
  };
  std::string Name;  // of its file
  std::vector<AddressedAsset> Assets;
  std::vector<Page> Pages;
  std::map<std::string, SpriteRef> Pictures;

  // Its file lies in the folder, and the pages too, now or later. Takes milliseconds; safe on any thread.
  static std::expected<ServerCatalogue, std::string> Read(const std::filesystem::path& folder,
                                                          const std::string& name,
                                                          const ServedTables& tables);
};

}  // namespace Quorvel
