#pragma once

#include "engine/Engine.h"
#include "engine/render/Camera.h"
#include "engine/render/RenderBackEnd.h"
#include "engine/render/SortingGroup.h"

namespace Quorvel {

// One drawable in the order of the picture, as one camera sees it.
struct DrawnItem {
  Drawable* What = nullptr;
  Camera* Through = nullptr;
  int Scope = 0;
};

// Sorts everything visible, back to front, and hands it to the back end when something has changed. The key
// of the outermost items is: camera, sorting layer, order, depth (rounded to 1/1024 unit), hierarchy.
class DrawSystem final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Draw;
  explicit DrawSystem(Engine& engine);
  ~DrawSystem() override;

  void Step(double deltaTime) override;

  // Silent until another one is set.
  void SetBackEnd(std::unique_ptr<RenderBackEnd> backEnd);
  RenderBackEnd& BackEnd() { return *backEnd_; }
  glm::ivec2 ViewSize() const { return viewSize_; }  // of the window, in pixels
  void SetViewSize(glm::ivec2 pixels);
  Event<> ViewChanged;  // the window has another size, or another part of it is free

  // What the last picture showed, back to front; hit tests walk it backwards. Items that have gone since are
  // left out.
  const std::vector<DrawnItem>& Order();
  // Whether a mask above the item hides this point of it.
  bool IsCutOff(const DrawnItem& item, const glm::vec3& worldPoint) const;

  // What the next step would draw. Its pixels, when the back end makes any.
  std::expected<Picture, std::string> TakePicture();
  const DrawList& List() const { return list_; }  // of the last picture

 private:
  struct Entry {
    Drawable* What;
    int Group, Scope, Layer;
  };
  struct Group {
    SortingGroup* What = nullptr;
    int Outer = 0;
    std::uint32_t FirstEntry = 0;
  };
  struct Scope {
    DrawScope* What = nullptr;
    int Outer = 0;
    int Clip = 0;  // in the draw list
    Color Tint;
  };
  struct Unit {  // a drawable or a group at its place in the group around it (0: the camera itself)
    std::uint32_t Container;
    std::uint32_t Place;  // in the hierarchy
    std::uint64_t Key;
    int Index;  // into entries_, or into groups_ when below 0
  };

  void Collect();
  void Walk(SceneObject& object, int group, int scope);
  int LayerIndex(const std::string& layer);
  std::uint64_t SortKey(const SortPlace& place);
  void Sort();
  void Sort(Camera& camera);
  void Emit(Camera& camera, std::uint32_t container);
  void ResolveScopes();
  bool IsOutside(Drawable& drawable, int clip) const;
  void Build();

  Engine& engine_;
  std::unique_ptr<RenderBackEnd> backEnd_;
  Subscription lowMemory_;
  glm::ivec2 viewSize_{1242, 2208};
  DrawList list_;
  std::uint32_t collectedVersion_ = 0;
  // Back to front. Other names count as the first one and are reported once.
  std::vector<std::string> sortingLayers_{"Default", "Top"};
  std::set<std::string> unknownLayers_;
  std::vector<std::string> layers_;  // object layers in use
  std::vector<Camera*> cameras_;
  std::vector<Entry> entries_;
  std::vector<Group> groups_;
  std::vector<Scope> scopes_;
  std::vector<Unit> units_;
  std::vector<std::uint32_t> firstUnits_;  // of each container
  std::vector<DrawnItem> order_;
};

}  // namespace Quorvel
