#pragma once

#include "engine/Engine.h"

namespace Quorvel {

// A component as a template file writes it: its class and the fields it sets.
struct TemplateComponent {
  const ClassInfo* Type = nullptr;
  Json Set;
  int Scope = 0;
};

// A node with everything that it uses from other files already merged in.
struct TemplateNode {
  std::string Name;
  std::string Place;  // "popups/YesNo: children[1]", for messages
  // Which file's names see this node, and which names its own components see. They differ where a node uses
  // another template: the inside of that one is hidden from the file around it.
  int Scope = 0, InnerScope = 0;
  std::vector<TemplateComponent> Components;
  const ClassInfo* OwnClass = nullptr;  // the one that "class" names: whoever uses this refines it
  Json Position, Turn, Scale;           // null keeps the default
  bool Active = true;
  std::string Layer;
  std::string Click;
  std::vector<TemplateNode> Children;
};

// An object template: one JSON file below assets/templates, named by its path ("popups/YesNo").
//
//   { "use": "frames/dialog", "class": "PopupYesNo", "set": { "onOpenSoundEffect": "PopupOpen" },
//     "children": [ { "name": "headerText", "use": "ui/HeaderText", "set": { "text": "Really?" } },
//                   { "name": "yesButton", "use": "ui/GreenButton", "click": "OnYesButtonClicked" } ] }
//
// Its README.md explains every key.
class Template {
 public:
  Template(std::string path, TemplateNode root) : path_(std::move(path)), root_(std::move(root)) {}
  const std::string& Path() const { return path_; }
  const TemplateNode& Root() const { return root_; }

  // Made, bound and woken when the call returns. None for the parent means the active scene. Placed as the
  // template says, unless `inactive` asks for an object that sleeps until it is activated.
  SceneObject& Instantiate(SceneObject* parent = nullptr, bool inactive = false) const;

 private:
  std::string path_;
  TemplateNode root_;
  mutable bool hasReported_ = false;  // problems with fields are told at the first copy only
};
using TemplateRef = std::shared_ptr<const Template>;

// A table of data without a scene object, from a file below assets/data: { "class": "AssetProvider", "set":
// {...} }.
class DataAsset : public EngineObject {
 public:
  virtual const ClassInfo& Class() const = 0;
  virtual void* Self() = 0;
  virtual void OnLoaded() {}  // all fields are set: the place to check them
  static const ClassInfo& StaticClass();
};

// Loads templates and data assets, each once. A file that cannot be used is reported with its place.
class TemplateSystem : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Input;
  explicit TemplateSystem(Engine& engine) : engine_(engine) {}

  TemplateRef Load(const std::string& path);  // none when there is no sound file
  bool Exists(const std::string& path) const;
  std::shared_ptr<DataAsset> LoadData(const std::string& path);
  template <class T>
  std::shared_ptr<const T> LoadData(const std::string& path) {
    return std::dynamic_pointer_cast<const T>(LoadData(path));
  }
  // Every template of the folder, for the test that loads them all.
  std::vector<std::string> AllPaths() const;
  // The first template with that file name, in whichever folder: "popups/PopupYesNo" for "PopupYesNo". ""
  // when there is none.
  std::string PathOf(std::string_view name);

 private:
  friend class TemplateReader;
  Engine& engine_;
  std::unordered_map<std::string, TemplateRef> templates_;
  std::unordered_map<std::string, std::shared_ptr<DataAsset>> data_;
  std::map<std::string, std::string, std::less<>> pathsByName_;  // filled when first asked
  std::vector<std::string> loading_;  // the files that use each other right now, to find circles
};

// Shorthand for Engine::Current(). Reports and returns none when the template is missing.
SceneObject* Instantiate(const std::string& templatePath, SceneObject* parent = nullptr);

// A copy of a live object with everything below it: listed fields are copied, and references inside the
// original point into the copy. The copy's name ends in "(Clone)". With `inactive` it sleeps until it is
// activated.
SceneObject& Clone(SceneObject& source, SceneObject* parent = nullptr, bool inactive = false);

template <>
struct ValueTraits<TemplateRef> {
  static ValueType Describe();
};

// How a component field refers to a data asset of class T: by its path.
template <class T>
  requires std::is_base_of_v<DataAsset, T>
struct ValueTraits<std::shared_ptr<const T>> {
  static ValueType Describe();
};

}  // namespace Quorvel

#include "engine/template/TemplateDetail.h"
