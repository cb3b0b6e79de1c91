#include "engine/assets/ServedContent.h"

#include "base/Files.h"
#include "base/IsReady.h"
#include "base/Log.h"

namespace Quorvel {
namespace {

constexpr std::string_view newest = "newest.json";  // here, too: the one that counts

std::string CatalogueIn(std::string_view list) {
  const auto json = Json::Parse(list);
  std::string name = json ? (*json)["catalogue"].Text() : "";
  return ServedContent::IsCatalogue(name) ? name : "";
}

}  // namespace

ServedContent::ServedContent(IWeb& web, std::string address, std::filesystem::path folder,
                             ServedTables tables)
    : files_(web, std::move(address), std::move(folder)), tables_(std::move(tables)) {}

Routine ServedContent::ReadLast() {
  auto reading = std::async(std::launch::async, [folder = files_.Folder(), tables = tables_] {
    const auto list = Files::Read(folder / newest);
    const std::string name = list ? CatalogueIn(*list) : "";
    auto read = name.empty() ? std::unexpected(std::string()) : ServerCatalogue::Read(folder, name, tables);
    std::set<std::string> named;  // none without a catalogue: its pages are still good
    if (read) {
      named = {std::string(newest), name};
      for (const ServerCatalogue::Page& page : read->Pages) named.insert(page.File);
    }
    return std::pair(ContentFiles::List(folder, named), std::move(read));
  });
  while (!IsReady(reading)) co_yield nullptr;
  Guarded("reading the last content", [&] {  // without it, what ships is still there
    auto [files, read] = reading.get();
    files_.SetList(std::move(files));
    if (read) next_ = std::move(*read);
    if (!read && !read.error().empty()) Log::Warning("{}", read.error());
  });
}

Routine ServedContent::AskNewest() {
  const ContentFetchRef list = files_.Ask(std::string(newest), 4096);
  while (!list->IsDone) co_yield nullptr;
  offered_ = CatalogueIn(list->Body);
  // No warning, as players are often offline. It is what tells of a mistyped address.
  if (offered_.empty())
    Log::Message("no news of content: {}",
                 list->Error.empty() ? files_.AddressOf(*list) + " names no catalogue" : list->Error);
}

Routine ServedContent::FetchCatalogue(std::string name, std::function<Pages(const ServerCatalogue&)> wanted,
                                      Course course) {
  if (!files_.Has(name)) co_yield Await({files_.Fetch(name, ServerCatalogue::LongestText)}, course);
  if (!course.Error.empty()) co_return;
  auto reading = std::async(std::launch::async, ServerCatalogue::Read, files_.Folder(), name, tables_);
  while (!IsReady(reading)) co_yield nullptr;
  auto read = reading.get();
  if (!read) {
    files_.Remove(name);
    course.Error = std::move(read.error());
    co_return;
  }
  for (Pages pages; !(pages = wanted(*read)).empty();) {  // more than before when others came meanwhile
    co_yield FetchPages(std::move(pages), course);
    if (!course.Error.empty()) co_return;
  }
  auto writing = std::async(std::launch::async, [file = files_.Folder() / newest, name] {
    return Files::Write(file, Json(Json::Object{{"catalogue", name}}).Write());
  });
  while (!IsReady(writing)) co_yield nullptr;
  const auto written = writing.get();
  if (written) {
    next_ = std::move(*read);
  } else {
    course.Error = written.error();
  }
}

Routine ServedContent::FetchPages(Pages pages, Course course) {
  std::vector<ContentFetchRef> files;
  for (const ServerCatalogue::Page& page : pages) files.push_back(files_.Fetch(page.File, page.Size));
  co_yield Await(std::move(files), course);
}

Routine ServedContent::Await(std::vector<ContentFetchRef> files, Course course) {
  for (;;) {
    double received = 0, all = 1;  // never 0
    for (const ContentFetchRef& file : files) {
      received += static_cast<double>(*file->Received);
      all += static_cast<double>(file->Size);
    }
    course.Progress = received / all;
    if (std::ranges::all_of(files, &ContentFetch::IsDone)) break;
    co_yield nullptr;
  }
  for (const ContentFetchRef& file : files)
    if (course.Error.empty()) course.Error = file->Error;
}

bool ServedContent::IsHere(const AddressedAsset& asset) const {
  return Missing(current_, asset.Pages).empty();
}

ServedContent::Pages ServedContent::Missing(const ServerCatalogue& catalogue,
                                            const std::set<std::size_t>& pages) const {
  Pages missing;
  for (const std::size_t place : pages) {
    const ServerCatalogue::Page& page = catalogue.Pages[place];
    if (!files_.Has(page.File, page.Size)) missing.push_back(page);
  }
  return missing;
}

void ServedContent::Remove(const std::set<std::size_t>& pages) {
  for (const std::size_t place : pages) files_.Remove(current_.Pages[place].File);
}

}  // namespace Quorvel
