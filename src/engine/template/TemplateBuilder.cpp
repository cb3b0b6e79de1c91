/*
 * Turns a tree of template nodes into live scene objects. Make walks the tree, creates each
 * object, reads plain values from JSON and only notes down components and clicks. Build then
 * connects them, when all objects exist: BindValue follows the paths a file sets, BindByName looks
 * for a node named like a field that the file leaves out. Both come to SearchByName, which relies
 * on nodes_ to tell the scopes of objects apart. What cannot be connected is added to problems_,
 * and the build goes on.
 */
#include "engine/template/TemplateBuilder.h"

#include "engine/ui/UiGraphic.h"

namespace Quorvel {
namespace {

// The cast to unsigned char matters: std::tolower is undefined for negative values, which a plain
// char can have outside ASCII.
char Plain(char c) { return static_cast<char>(std::tolower(static_cast<unsigned char>(c))); }

// The result is a view into the same characters, so it lives no longer than they do. A name made
// of underscores alone becomes empty.
std::string_view WithoutUnderscores(std::string_view name) {
  while (name.ends_with('_')) name.remove_suffix(1);
  return name;
}

// "animator_" on a node that has an Animator itself needs no entry and no node of that name.
bool NamesItsClass(std::string_view field, const Component& component) {
  // Base classes are tried too, so "animator_" also fits a component whose class derives from
  // Animator. Case is ignored, since the field begins with a small letter and the class with a
  // capital.
  for (const ClassInfo* type = &component.Class(); type; type = type->BaseClass()) {
    if (std::ranges::equal(WithoutUnderscores(field), type->Name, {}, Plain, Plain)) return true;
  }
  return false;
}

// Below an object that is named itself a path may leave out what lies between: "yesButton/text". The exact
// path wins, then the nearest node of each name.
SceneObject* FindBelow(SceneObject& root, std::string_view path) {
  if (SceneObject* exact = root.Find(path)) return exact;
  // For "yesButton/text" this is "yesButton". Without a slash find gives npos, and substr then
  // takes the whole path.
  const std::string_view name = path.substr(0, path.find('/'));
  std::vector<SceneObject*> level{&root};
  while (!level.empty()) {
    std::vector<SceneObject*> next;
    for (const SceneObject* object : level) {
      for (const auto& child : object->Children()) {
        if (child->Name() != name) {
          next.push_back(child.get());
        } else {
          // The first node of the name decides. For "yesButton/text" the remaining path starts at
          // 9 + 1 = 10, which is "text", and it is looked for below this node alone; another
          // "yesButton" is not tried if that fails.
          return name.size() == path.size() ? child.get() : FindBelow(*child, path.substr(name.size() + 1));
        }
      }
    }
    level = std::move(next);
  }
  return nullptr;
}

// Looks through lists and optionals down to their element, but not into records. A record that the
// file leaves out is therefore skipped by BindClass and raises no problem.
bool HoldsReferences(const ValueType& type) {
  if (type.Kind == ValueKind::Reference) return true;
  return (type.Kind == ValueKind::List || type.Kind == ValueKind::Optional) && HoldsReferences(*type.Element);
}

}  // namespace

void TemplateBuilder::Refuse(const TemplateNode& node, std::string_view reason) {
  problems_.push_back(fmt::format("{}: {}", node.Place, reason));
}

SceneObject& TemplateBuilder::Build(const TemplateNode& root, SceneObject* parent) {
  SceneObject& made = Make(root, parent, true);
  // Runs after Make has returned for the whole tree, so a reference may name a node that comes
  // later in the file.
  for (const MadeComponent& component : components_) {
    BindClass(component, *component.Spec->Type, component.Object->Self());
  }
  for (const Made& click : clicks_) BindClick(*click.Node, *click.Object);
  // Comes last, when the whole tree of rectangles stands, including those Make added by itself.
  UiRect::RefreshBelow(made);
  return made;
}

SceneObject& TemplateBuilder::Make(const TemplateNode& node, SceneObject* parent, bool isRoot) {
  SceneObject& object = engine_.CreateObject(node.Name, parent);
  // The root is inactive here even if its node says otherwise, so it stays so while its references
  // are still open. Nothing in the builder switches it on again.
  if (isRoot || !node.Active) object.SetActive(false);
  // SearchByName passes over objects without an entry here, so this must be set before anything is
  // bound.
  nodes_[&object] = &node;
  const JsonRules rules{.EnumsAsNames = true, .UnknownMembersAreProblems = true};
  Reading reading(rules);
  // Tells the reading to leave references alone, since their targets may not be made yet.
  // BindValue goes over the same JSON again for them.
  reading.ReferencesComeLater = true;
  if (!node.Layer.empty()) object.SetLayer(node.Layer);
  // The value passed in gives T its type and the reading a start. With null JSON, or JSON that
  // does not read, the setter is not called and the object keeps the transform it was created
  // with.
  const auto read = [&]<class T>(const Json& json, T value, void (SceneObject::*set)(const T&)) {
    if (!json.IsNull() && FromJson(json, value, reading)) (object.*set)(value);
  };
  read(node.Position, glm::vec3(0), &SceneObject::SetLocalPosition);
  read(node.Turn, glm::identity<glm::quat>(), &SceneObject::SetLocalRotation);
  read(node.Scale, glm::vec3(1), &SceneObject::SetLocalScale);
  for (const TemplateComponent& spec : node.Components) {
    Component& component = object.Add(*spec.Type);
    // The entry points into the node tree, which must stay alive and unmoved until Build is done.
    components_.push_back({&node, &spec, &component});
    const Reading::Place place(reading, spec.Type->Name);
    ReadRecord(*spec.Type, component.Self(), spec.Set, reading);
  }
  // A text or picture inside a rectangle needs one of its own, and fills it unless the file says more.
  if (parent && UiRect::Of(*parent) && !UiRect::Of(object) && object.Get<UiGraphic>()) {
    // This one is not entered in components_, so the second pass does not look for its fields. It
    // is added before the children are made, so that they find a rectangle in their parent.
    object.Add<UiRect>().Fill();
  }
  for (const std::string& problem : reading.Problems) Refuse(node, problem);
  if (!node.Click.empty()) clicks_.push_back({&node, &object});
  for (const TemplateNode& child : node.Children) Make(child, &object, false);
  return object;
}

// part points to the portion of the object that belongs to type. Each step to a base class moves
// it by BaseOffset bytes, because the fields of a class are found relative to its own portion.
// Base fields are connected first.
void TemplateBuilder::BindClass(const MadeComponent& component, const ClassInfo& type, void* part) {
  if (const ClassInfo* base = type.BaseClass()) {
    BindClass(component, *base, static_cast<std::byte*>(part) + type.BaseOffset);
  }
  for (const FieldInfo& field : type.Fields) {
    const Json* set = nullptr;
    // A key fits with or without trailing underscores, so "title" sets the field title_, and the
    // JSON name fits as well. If several members fit, the last one counts.
    for (const JsonMember& member : component.Spec->Set.Members()) {
      if (WithoutUnderscores(member.Key) == WithoutUnderscores(field.Name) || member.Key == field.JsonName) {
        set = &member.Value;
      }
    }
    void* value = field.In(part);
    if (set) {
      BindValue(component, *field.Type, value, *set, std::string(field.Name));
    } else if (HoldsReferences(*field.Type)) {
      BindByName(component, field, value);
    }
  }
}

// Walks a value beside the JSON it was read from, to connect the references in it.
void TemplateBuilder::BindValue(const MadeComponent& component, const ValueType& type, void* value,
                                const Json& json, const std::string& field) {
  switch (type.Kind) {
    case ValueKind::Reference: {
      // A null in the file counts as set, so it leaves the reference as it is and also keeps
      // BindByName from searching for it.
      if (json.IsNull()) return;
      // FindPath only finds an object. Whether it has what the reference wants is decided by Bind,
      // and a false from it is reported like a missing node.
      SceneObject* target = FindPath(component, json.Text());
      if (!target || !type.Reference->Bind(value, static_cast<EngineObject*>(target))) {
        Refuse(*component.Node, fmt::format("{}.{}: there is no fitting \"{}\"", component.Spec->Type->Name,
                                            field, json.Text()));
      }
      return;
    }
    case ValueKind::Optional:
      if (const void* content = type.Optional->Get(value)) {
        BindValue(component, *type.Element, const_cast<void*>(content), json, field);
      }
      return;
    case ValueKind::List:
      // The shorter length limits the walk, as the list that was read need not have as many
      // elements as the JSON.
      for (std::size_t i = 0; i < std::min(type.List->Size(value), json.Items().size()); ++i) {
        BindValue(component, *type.Element, const_cast<void*>(type.List->At(value, i)), json.Items()[i],
                  fmt::format("{}[{}]", field, i));
      }
      return;
    case ValueKind::Record:
      if (const ClassInfo* record = Types::FindClass(*type.Cpp)) {
        for (const JsonMember& member : json.Members()) {
          void* part = value;
          const FieldInfo* found = record->FindField(member.Key, part);
          // The field name grows on the way down, so a problem names the exact spot: member
          // "label" in the third element of "rows" is reported as "rows[2].label".
          if (found)
            BindValue(component, *found->Type, found->In(part), member.Value, field + "." + member.Key);
        }
      }
      return;
    default:
      return;
  }
}

// Breadth first, so that the nearest one wins. What another template holds inside stays hidden.
template <class F>
bool TemplateBuilder::SearchByName(const MadeComponent& component, std::string_view name, F&& accept) const {
  name = WithoutUnderscores(name);
  // The whole subtree is searched for the component's own scope before the node's inner one. If a
  // file writes a component on a node that uses a template, with scopes 0 and 1 say, a name from
  // the file wins over one inside the template, even if that is nearer.
  for (const int scope : {component.Spec->Scope, component.Node->InnerScope}) {
    std::vector<const SceneObject*> level{&component.Object->Object()};
    while (!level.empty()) {
      std::vector<const SceneObject*> next;
      for (const SceneObject* object : level) {
        for (const auto& child : object->Children()) {
          const auto node = nodes_.find(child.get());
          // Objects that Make did not create are skipped together with everything below them.
          if (node == nodes_.end()) continue;
          // A node of another scope, or one that accept turns down, is still searched through, so
          // a match may lie beneath it. The component's own object is not a candidate.
          if (node->second->Scope == scope && child->Name() == name && accept(*child)) return true;
          next.push_back(child.get());
        }
      }
      level = std::move(next);
    }
  }
  return false;
}

void TemplateBuilder::BindByName(const MadeComponent& component, const FieldInfo& field, void* value) {
  if (field.Type->Kind == ValueKind::Reference) {
    if (field.Type->Reference->Target(value)) return;  // set by the constructor
    // Bind serves as the test: a node with the right name but without the wanted component is
    // passed over, and the search goes on.
    const bool isBound = SearchByName(component, field.Name, [&](SceneObject& candidate) {
      return field.Type->Reference->Bind(value, static_cast<EngineObject*>(&candidate));
    });
    if (isBound) return;
    // Only reached when no node fits, so a node named "animator" wins over an Animator beside the
    // component.
    for (const auto& own : component.Object->Object().Components()) {
      if (own.get() != component.Object && NamesItsClass(field.Name, *own) &&
          field.Type->Reference->Bind(value, static_cast<EngineObject*>(own.get()))) {
        return;
      }
    }
  } else if (field.Type->Kind == ValueKind::List && field.Type->Element->Kind == ValueKind::Reference) {
    // A list takes the children of the node with its name, those that have the wanted component.
    const ListAccess& list = *field.Type->List;
    const bool isBound = SearchByName(component, field.Name, [&](SceneObject& holder) {
      for (const auto& child : holder.Children()) {
        // Bind needs a place to write to, so an element is appended first and taken off again if
        // the child does not fit. The list keeps the order of the children.
        void* place = list.Append(value);
        if (field.Type->Element->Reference->Bind(place, static_cast<EngineObject*>(child.get()))) continue;
        list.RemoveLast(value);
      }
      // The first node of the name ends the search even if none of its children fit; an empty list
      // then counts as bound.
      return true;
    });
    if (isBound) return;
  }
  if (!field.MayBeUnbound) {
    Refuse(*component.Node, fmt::format("{}.{} finds no node of that name with the wanted component",
                                        component.Spec->Type->Name, field.Name));
  }
}

// "." is the component's own node, "a/b" begins with the nearest node named a, "../a" goes up first.
SceneObject* TemplateBuilder::FindPath(const MadeComponent& component, std::string_view path) const {
  SceneObject* at = &component.Object->Object();
  if (path == ".") return at;
  while (at && path.starts_with("..")) {
    at = at->Parent();
    // Takes off "../", or just ".." at the end of a path. "../../a" becomes "../a" and then "a",
    // with at two parents up.
    path.remove_prefix(std::min<std::size_t>(3, path.size()));
    if (path.empty()) return at;
    // After going up, the rest must be an exact path from there; neither the nearest name nor the
    // scope plays a part.
    if (!path.starts_with("..")) return at ? at->Find(path) : nullptr;
  }
  const std::size_t slash = path.find('/');
  SceneObject* found = nullptr;
  SearchByName(component, path.substr(0, slash), [&](SceneObject& candidate) {
    // If the rest of the path is not found below this candidate, the search moves on to the next
    // node of the same name.
    found = slash == std::string_view::npos ? &candidate : FindBelow(candidate, path.substr(slash + 1));
    return found != nullptr;
  });
  return found;
}

// The method of the nearest ancestor that has one of that name.
void TemplateBuilder::BindClick(const TemplateNode& node, SceneObject& object) {
  for (SceneObject* at = &object; at; at = at->Parent()) {
    for (const auto& component : at->Components()) {
      void* part = component->Self();
      // This lookup only proves that the method exists. What the button gets is the name, not the
      // component found here.
      if (!component->Class().FindMethod(node.Click, part)) continue;
      // The button must sit on the clicked object itself, not on the ancestor with the method. A
      // component with a method "BindClick" serves.
      for (const auto& own : object.Components()) {
        void* button = own->Self();
        if (const MethodInfo* bind = own->Class().FindMethod("BindClick", button)) {
          bind->Call(button, Json(node.Click));
          return;
        }
      }
      Refuse(node, "\"click\" needs a UiButton");
      return;
    }
  }
  Refuse(node, fmt::format("no ancestor has a method \"{}\"", node.Click));
}

}  // namespace Quorvel
