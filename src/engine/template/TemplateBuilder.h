/*
 * Keeps what the first pass has made until the second has connected it. The lists hold plain
 * pointers into the node tree, so the tree must outlive Build, and nothing empties them, so one
 * builder serves one Build. Mistakes in a template do not stop it; look at Problems afterwards.
 */
#pragma once

#include "engine/template/Template.h"

namespace Quorvel {

// Makes the objects of one template and connects them. Two passes: references may point forwards.
class TemplateBuilder {
 public:
  explicit TemplateBuilder(Engine& engine) : engine_(engine) {}
  // The root comes back inactive.
  SceneObject& Build(const TemplateNode& root, SceneObject* parent);
  const std::vector<std::string>& Problems() const { return problems_; }

 private:
  struct Made {
    const TemplateNode* Node;
    SceneObject* Object;
  };
  struct MadeComponent {
    const TemplateNode* Node;
    const TemplateComponent* Spec;
    Component* Object;
  };

  SceneObject& Make(const TemplateNode& node, SceneObject* parent, bool isRoot);
  void BindClass(const MadeComponent& component, const ClassInfo& type, void* part);
  void BindValue(const MadeComponent& component, const ValueType& type, void* value, const Json& json,
                 const std::string& field);
  void BindByName(const MadeComponent& component, const FieldInfo& field, void* value);
  void BindClick(const TemplateNode& node, SceneObject& object);
  SceneObject* FindPath(const MadeComponent& component, std::string_view path) const;
  template <class F>
  bool SearchByName(const MadeComponent& component, std::string_view name, F&& accept) const;
  void Refuse(const TemplateNode& node, std::string_view reason);

  Engine& engine_;
  // Leads from an object back to its node, whose Scope decides whether a search by name may pick
  // it.
  std::unordered_map<const SceneObject*, const TemplateNode*> nodes_;
  std::vector<MadeComponent> components_;
  std::vector<Made> clicks_;
  std::vector<std::string> problems_;
};

}  // namespace Quorvel
