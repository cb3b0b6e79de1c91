/*
 * Serves a single file, whose path names it in problems and marks the nodes it wrote itself. Read
 * gives back a tree even if parts of it were refused, so look at Problems afterwards. The template
 * system is held by reference and must outlive the reader.
 */
#pragma once

#include "engine/template/Template.h"

namespace Quorvel {

// Turns one template file into nodes, merging in what it uses.
class TemplateReader {
 public:
  TemplateReader(TemplateSystem& templates, std::string path)
      : templates_(templates), path_(std::move(path)) {}
  TemplateNode Read(const Json& document);
  const std::vector<std::string>& Problems() const { return problems_; }

 private:
  TemplateNode ReadNode(const Json& json, const std::string& place, bool isRoot);
  TemplateNode Use(const std::string& path, bool isRoot);
  void Apply(const Json& json, const std::string& place, TemplateNode& node);
  void ApplyClass(const Json& json, const std::string& place, TemplateNode& node);
  void ApplyChildren(const Json& json, const std::string& place, TemplateNode& node, bool isUsed);
  bool IsWrittenHere(const TemplateNode& node) const;
  TemplateComponent& ComponentOf(TemplateNode& node, const ClassInfo& type);
  const ClassInfo* FindComponentClass(std::string_view name, const std::string& place);
  void SetField(TemplateNode& node, const JsonMember& field, const std::string& place);
  void Refuse(const std::string& place, std::string_view reason);

  TemplateSystem& templates_;
  std::string path_;
  // Grows with each use to the highest number given to a node, and the next used template is
  // numbered above it.
  int scopes_ = 0;  // the file itself is scope 0
  std::vector<std::string> problems_;
};

}  // namespace Quorvel
