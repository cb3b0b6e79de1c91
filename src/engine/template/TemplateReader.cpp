/*
 * Turns the JSON of one template file into a tree of nodes, merged with the templates it uses.
 * ReadNode begins with an empty node or with a renumbered copy from Use, and Apply lays the
 * members of the JSON over it. ApplyChildren then sends each child to Apply, if it overrides a
 * node, or back to ReadNode, if it is new. Scope numbers keep names inside used templates apart
 * from those of this file, and Place tells which file wrote a node. Mistakes are collected while
 * the reading goes on.
 */
#include "engine/template/TemplateReader.h"

#include "base/Contains.h"

namespace Quorvel {
namespace {

// Apply refuses keys that are not listed here. A new key needs the count raised too, and code that
// reads it.
constexpr std::array<std::string_view, 15> nodeKeys{"name",  "use",  "class",    "set",      "with",
                                                    "pos",   "turn", "scale",    "active",   "layer",
                                                    "click", "rect", "animator", "children", "remove"};

// The first node of that name that the scope sees, breadth first.
TemplateNode* FindNode(TemplateNode& root, std::string_view name, int scope) {
  // The root itself is not a candidate. Nodes of other scopes are walked through, though they
  // cannot match.
  std::vector<TemplateNode*> level{&root};
  while (!level.empty()) {
    std::vector<TemplateNode*> next;
    for (TemplateNode* node : level) {
      for (TemplateNode& child : node->Children) {
        if (child.Name == name && child.Scope == scope) return &child;
        next.push_back(&child);
      }
    }
    level = std::move(next);
  }
  return nullptr;
}

// Compares addresses, not names, so exactly the node that was found goes, with all below it.
// Erasing shifts the siblings behind it, so pointers to them, and wanted itself, must not be used
// afterwards.
bool RemoveNode(TemplateNode& root, const TemplateNode* wanted) {
  const auto place = std::ranges::find(root.Children, wanted, [](const TemplateNode& node) { return &node; });
  if (place != root.Children.end()) {
    root.Children.erase(place);
    return true;
  }
  return std::ranges::any_of(root.Children, [&](TemplateNode& child) { return RemoveNode(child, wanted); });
}

bool HasField(const ClassInfo& type, std::string_view name) {
  // Only whether the field exists is of interest, so there is no object to point to.
  void* nowhere = nullptr;
  return type.FindField(name, nowhere) != nullptr;
}

std::string FieldNames(const ClassInfo& type) {
  std::vector<std::string_view> names;
  for (const ClassInfo* at = &type; at; at = at->BaseClass()) {
    for (const FieldInfo& field : at->Fields) names.push_back(field.JsonName);
  }
  return names.empty() ? "none at all" : fmt::format("{}", fmt::join(names, ", "));
}

// Whether one name could be the other one misspelt: another case, or one letter more, less or wrong.
bool IsLike(std::string_view a, std::string_view b) {
  if (a.size() > b.size()) std::swap(a, b);
  // Names below four letters are left out, as one letter of difference would make too many of them
  // alike.
  if (b.size() - a.size() > 1 || b.size() < 4) return false;
  const auto plain = [](char c) { return std::tolower(static_cast<unsigned char>(c)); };
  // Counts equal letters from the front, then from the back without using a letter of the shorter
  // name twice. "buton" and "button" share "but" and "on": 3 + 2 + 1 reaches 6, so they are alike.
  // "titel" and "title" share only "tit": 3 + 0 + 1 stays below 5.
  std::size_t same = 0, end = 0;
  while (same < a.size() && plain(a[same]) == plain(b[same])) ++same;
  while (end < a.size() - same && plain(a[a.size() - 1 - end]) == plain(b[b.size() - 1 - end])) ++end;
  return same + end + 1 >= b.size();
}

// A node that nothing can come from but a place, as overrides mostly are.
bool IsBare(const Json& node) {
  return std::ranges::none_of(std::array{"use", "class", "with", "children"},
                              [&](const char* key) { return node.Find(key) != nullptr; });
}

const TemplateNode* FindSimilar(const TemplateNode& root, std::string_view name, int scope) {
  for (const TemplateNode& child : root.Children) {
    if (child.Scope == scope && IsLike(child.Name, name)) return &child;
    if (const TemplateNode* found = FindSimilar(child, name, scope)) return found;
  }
  return nullptr;
}

}  // namespace

void TemplateReader::Refuse(const std::string& place, std::string_view reason) {
  problems_.push_back(fmt::format("{}{}{}", place, place.empty() ? "" : ": ", reason));
}

TemplateNode TemplateReader::Read(const Json& document) { return ReadNode(document, "", true); }

TemplateNode TemplateReader::ReadNode(const Json& json, const std::string& place, bool isRoot) {
  TemplateNode node;
  if (!json.IsObject()) {
    Refuse(place, "a node is an object");
    return node;
  }
  const std::string used = json["use"].Text();
  if (!used.empty()) node = Use(used, isRoot);
  // The node belongs to this file even if its content was used from another. InnerScope keeps the
  // number from Use, so the names inside stay reachable through it.
  node.Scope = 0;
  if (isRoot && node.Name.empty()) node.Name = path_.substr(path_.rfind('/') + 1);
  // A root is named after its file, not after the template it uses: "ui/Shop" gives "Shop".
  // Without a slash, npos + 1 is 0 and the whole path is the name. Apply comes later, so a "name"
  // in the file still wins.
  if (isRoot && !used.empty()) node.Name = path_.substr(path_.rfind('/') + 1);
  // IsWrittenHere depends on this form, the path alone or the path and a colon. Nodes below a used
  // root keep the place of their own file.
  node.Place = place.empty() ? path_ : fmt::format("{}: {}", path_, place);
  Apply(json, place, node);
  return node;
}

// The used file's own scope becomes this file's at the root, and a fresh hidden one elsewhere.
TemplateNode TemplateReader::Use(const std::string& path, bool isRoot) {
  const TemplateRef used = templates_.Load(path);
  if (!used) {
    Refuse("", fmt::format("cannot use \"{}\"", path));
    return {};
  }
  // A copy, since renumbering and overrides change the nodes and must not reach the loaded
  // template.
  TemplateNode copy = used->Root();
  // Fixed before scopes_ grows. If scopes_ is 0 and the used template has scopes 0 and 1, they
  // become 1 and 2, and the next use starts at 3. At the root 0 stays 0, so this file sees those
  // names as its own.
  const int first = scopes_ + 1;
  const auto moved = [&](int scope) { return isRoot && scope == 0 ? 0 : first + scope; };
  const auto renumber = [&](auto& self, TemplateNode& node) -> void {
    node.Scope = moved(node.Scope);
    node.InnerScope = moved(node.InnerScope);
    scopes_ = std::max({scopes_, node.Scope, node.InnerScope});
    for (TemplateComponent& component : node.Components) component.Scope = moved(component.Scope);
    for (TemplateNode& child : node.Children) self(self, child);
  };
  renumber(renumber, copy);
  return copy;
}

void TemplateReader::Apply(const Json& json, const std::string& place, TemplateNode& node) {
  for (const JsonMember& member : json.Members()) {
    if (!Contains(nodeKeys, member.Key)) {
      Refuse(place, fmt::format("a node has no \"{}\"", member.Key));
    }
  }
  // From here on only keys that are present change the node, so an override keeps the rest of what
  // the used template said.
  if (const Json* name = json.Find("name")) node.Name = name->Text();
  if (const Json* position = json.Find("pos")) node.Position = *position;
  if (const Json* turn = json.Find("turn")) node.Turn = *turn;
  if (const Json* scale = json.Find("scale")) node.Scale = *scale;
  if (const Json* active = json.Find("active")) node.Active = active->Bool(true);
  if (const Json* layer = json.Find("layer")) node.Layer = layer->Text();
  if (const Json* click = json.Find("click")) node.Click = click->Text();
  ApplyClass(json, place, node);
  // Using a template at the root leaves both scopes at 0, so the key has to be asked for as well.
  // The comparison catches an override of a node that itself uses a template.
  const bool isUsed = json.Find("use") || node.InnerScope != node.Scope;
  ApplyChildren(json["children"], place, node, isUsed);
}

void TemplateReader::ApplyClass(const Json& json, const std::string& place, TemplateNode& node) {
  // Shorthands for components that most nodes have.
  if (const Json* rect = json.Find("rect")) {
    if (const ClassInfo* type = FindComponentClass("UiRect", place)) {
      Json& set = ComponentOf(node, *type).Set;
      // An object changes single fields and keeps the others; anything else is taken as the
      // anchor.
      if (rect->IsObject()) {
        for (const JsonMember& field : rect->Members()) set.Set(field.Key, field.Value);
      } else {
        if (rect->Text() == "fill") set = Json::MakeObject();  // whatever size the used template has
        set.Set("anchor", *rect);
      }
    }
  }
  if (const Json* animator = json.Find("animator")) {
    if (const ClassInfo* type = FindComponentClass("Animator", place)) {
      ComponentOf(node, *type).Set.Set("controller", *animator);
    }
  }
  for (const JsonMember& component : json["with"].Members()) {
    const ClassInfo* type = FindComponentClass(component.Key, place);
    if (!type) continue;
    TemplateComponent& made = ComponentOf(node, *type);
    for (const JsonMember& field : component.Value.Members()) {
      // Checks the class of the component found, not the one named: the node may already have a
      // derived class with more fields.
      if (!HasField(*made.Type, field.Key)) {
        Refuse(place, fmt::format("{} has no field \"{}\", but {}", made.Type->Name, field.Key,
                                  FieldNames(*made.Type)));
        continue;
      }
      made.Set.Set(field.Key, field.Value);
    }
  }
  const std::string className = json["class"].Text();
  const ClassInfo* type = className.empty() ? nullptr : FindComponentClass(className, place);
  if (type) {
    // Beside the used class the clips and buttons of the used template would miss the new one.
    if (node.OwnClass && !type->IsA(*node.OwnClass->Type) && !node.OwnClass->IsA(*type->Type)) {
      Refuse(place, fmt::format("{} must derive from {}, the class of the used template", type->Name,
                                node.OwnClass->Name));
    }
    // Also done after the refusal above, so that the fields in "set" can still find their class.
    ComponentOf(node, *type);
    // Moves only towards the more derived class. Naming a base of the present class leaves both
    // the component and OwnClass as they are.
    if (!node.OwnClass || type->IsA(*node.OwnClass->Type)) node.OwnClass = type;
  }
  // Must come last, because SetField looks only among components the node already has.
  for (const JsonMember& field : json["set"].Members()) SetField(node, field, place);
}

const ClassInfo* TemplateReader::FindComponentClass(std::string_view name, const std::string& place) {
  const ClassInfo* type = Types::FindClass(name, typeid(Component));
  // A class without Create cannot be made, so it is refused like an unknown one.
  if (type && type->Create) return type;
  Refuse(place, fmt::format("there is no component class \"{}\", or more than one", name));
  return nullptr;
}

// A class that refines one the node has already takes its place and its fields.
TemplateComponent& TemplateReader::ComponentOf(TemplateNode& node, const ClassInfo& type) {
  // The reference returned points into node.Components, so it may go stale at the next call that
  // adds a component. Callers finish with it before that.
  for (TemplateComponent& component : node.Components) {
    if (component.Type == &type || component.Type->IsA(*type.Type)) return component;
    if (type.IsA(*component.Type->Type)) {
      // Set is kept, so the fields given for the base class now go to the derived one. Scope 0
      // makes its references look among the names of this file first.
      component.Type = &type;
      component.Scope = 0;
      return component;
    }
  }
  return node.Components.emplace_back(&type, Json::MakeObject(), 0);
}

// Fields go to the node's latest component that has them: the one of "class" before those of the used
// template.
void TemplateReader::SetField(TemplateNode& node, const JsonMember& field, const std::string& place) {
  for (std::size_t i = node.Components.size(); i-- > 0;) {
    if (!HasField(*node.Components[i].Type, field.Key)) continue;
    node.Components[i].Set.Set(field.Key, field.Value);
    return;
  }
  Refuse(place, fmt::format("no component of \"{}\" has a field \"{}\"", node.Name, field.Key));
}

// Names that a used template brought are overridden; all others are new nodes. At the root of what is used
// they go into its "content", further inside they stay where they are written.
void TemplateReader::ApplyChildren(const Json& json, const std::string& place, TemplateNode& node,
                                   bool isUsed) {
  const auto findUsed = [&](std::string_view name) -> TemplateNode* {
    for (const int scope : {node.InnerScope, node.Scope}) {
      TemplateNode* found = FindNode(node, name, scope);
      if (found && !IsWrittenHere(*found)) return found;
    }
    return nullptr;
  };
  for (std::size_t i = 0; i < json.Items().size(); ++i) {
    const Json& child = json.Items()[i];
    const std::string name = child["name"].Text();
    // A nested place reads like "children[0] panel.children[2] title", so each step can be found
    // in the file by number and by name.
    const std::string childPlace =
        fmt::format("{}children[{}]{}{}", place.empty() ? "" : place + ".", i, name.empty() ? "" : " ", name);
    TemplateNode* existing = name.empty() ? nullptr : findUsed(name);
    // Tested before the other cases, so the remaining keys of a "remove" entry are not applied. An
    // entry without a name finds nothing and is refused.
    if (child["remove"].Bool()) {
      if (!existing || !RemoveNode(node, existing))
        Refuse(childPlace, fmt::format("no \"{}\" to remove", name));
    } else if (existing && child.Find("use")) {
      *existing = ReadNode(child, childPlace, false);
    } else if (existing) {
      // Place is left as it was, so the node still counts as brought by the template and a later
      // entry can override it again.
      Apply(child, childPlace, *existing);
    } else {
      // Only a bare node is suspected of being a misspelt override, and it is still added after
      // the complaint.
      const TemplateNode* meant = IsBare(child) ? FindSimilar(node, name, node.InnerScope) : nullptr;
      if (meant && !IsWrittenHere(*meant))
        Refuse(childPlace, fmt::format("nothing to override; is \"{}\" meant?", meant->Name));
      TemplateNode made = ReadNode(child, childPlace, false);
      // Looked up anew for every child, because adding a node can move its siblings in memory and
      // leave an older pointer dangling.
      TemplateNode* content = isUsed ? findUsed("content") : nullptr;
      (content ? *content : node).Children.push_back(std::move(made));
    }
  }
}

bool TemplateReader::IsWrittenHere(const TemplateNode& node) const {
  // The colon keeps longer paths apart: "ui/Shop" does not claim "ui/ShopItem: children[0]", where
  // the character at 7 is "I".
  return node.Place.starts_with(path_) &&
         (node.Place.size() == path_.size() || node.Place[path_.size()] == ':');
}

}  // namespace Quorvel
