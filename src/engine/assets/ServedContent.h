#pragma once

#include "base/Routine.h"
#include "engine/assets/Catalogue.h"
#include "engine/assets/ContentFiles.h"

namespace Quorvel {

// What a server has for the game: its newest catalogue, and of its pages those that somebody wanted. Nothing
// of a catalogue is to be seen before it counts.
class ServedContent {
 public:
  using Pages = std::vector<ServerCatalogue::Page>;
  // How far something is, and why it failed. Outlives the routine that fills it.
  struct Course {
    double& Progress;
    std::string& Error;
  };

  ServedContent(IWeb& web, std::string address, std::filesystem::path folder, ServedTables tables);

  // The catalogue that counts; empty before there is one.
  ServerCatalogue& Current() { return current_; }
  // One that is ready to count: the caller does what belongs to it, then it counts.
  std::optional<ServerCatalogue> TakeNext() { return std::exchange(next_, std::nullopt); }
  void MakeCurrent(ServerCatalogue next) { current_ = std::move(next); }

  Routine ReadLast();  // the one that counted last, from the disk; damaged is like none
  Routine AskNewest();
  const std::string& Offered() const { return offered_; }  // "" when the server said nothing sensible
  // Its pages that `wanted` names are here before it is ready.
  Routine FetchCatalogue(std::string name, std::function<Pages(const ServerCatalogue&)> wanted,
                         Course course);
  Routine FetchPages(Pages pages, Course course);

  static bool IsCatalogue(std::string_view name) { return ContentFiles::IsName(name, ".json"); }
  bool IsHere(const AddressedAsset& asset) const;  // of the catalogue that counts
  Pages Missing(const ServerCatalogue& catalogue, const std::set<std::size_t>& pages) const;
  void Remove(const std::set<std::size_t>& pages);
  void Step() { files_.Step(); }

 private:
  Routine Await(std::vector<ContentFetchRef> files, Course course);

  ContentFiles files_;
  const ServedTables tables_;
  ServerCatalogue current_;
  std::optional<ServerCatalogue> next_;
  std::string offered_;
};

}  // namespace Quorvel
