#pragma once

#include "base/Files.h"
#include "engine/template/Template.h"

namespace Quorvel {

// An engine whose assets the test writes itself.
class TemplateFolder {
 public:
  TemplateFolder() = default;
  ~TemplateFolder() { std::filesystem::remove_all(folder_); }
  TemplateFolder(const TemplateFolder&) = delete;
  // "templates/Popup", "clips/Jump"
  void Write(const std::string& path, std::string_view json) {
    if (const auto written = Files::Write(folder_ / (path + ".json"), json); !written)
      throw std::runtime_error(written.error());
  }

 private:
  std::filesystem::path folder_ = std::filesystem::temp_directory_path() /
                                  fmt::format("assets-{}-{}", getpid(), static_cast<void*>(this));

 public:
  Engine World{{.Assets = folder_}};
};

}  // namespace Quorvel
