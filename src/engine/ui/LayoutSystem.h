#pragma once

#include "engine/Engine.h"
#include "engine/ui/LayoutGroup.h"

namespace Quorvel {

class CanvasCamera;
class CanvasScaler;

// Keeps rectangles where their fields, canvases and layout groups want them. Runs once a frame, and only what
// has changed is arranged anew.
class LayoutSystem : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Layout;
  explicit LayoutSystem(Engine& engine) : engine_(engine) {}
  void Step(double) override { Settle(); }

  // The same at once, for code that needs the new places in this frame.
  void Settle();

  // The part of the window without notches and rounded corners: pixels, from the lower left. None: all of it.
  Rect SafeArea() const;
  Rect UncorrectedSafeArea() const;  // as the system says
  void SetSafeArea(std::optional<Rect> pixels);
  // For screens about which the system is wrong: gets what it says and the size of the window.
  void CorrectSafeArea(std::function<Rect(const Rect&, glm::vec2)> correct);

  // Of the camera that shows the canvases: how much more of the world it shows now than at rest.
  float Zoom() const;

  // --- for rectangles and layout components ---
  ActiveList<UiRect> Rects;
  ActiveList<LayoutComponent> Components;
  ActiveList<CanvasScaler> Scalers;
  Handle<CanvasCamera> Eye;
  void MarkOld(UiRect& rect);
  void ReportResize(UiRect& rect, bool width);
  // For changes that the layout itself makes to a rectangle: they don't start it again.
  template <class F>
  void Drive(UiRect& rect, F&& change) {
    UiRect* outer = std::exchange(driven_, &rect);
    change();
    driven_ = outer;
  }
  bool IsDriving(const UiRect& rect) const { return driven_ == &rect; }

 private:
  Engine& engine_;
  std::vector<Handle<UiRect>> roots_;  // to be arranged
  UiRect* driven_ = nullptr;
  std::uint32_t structure_ = 0;
  std::optional<Rect> safeArea_;
  std::function<Rect(const Rect&, glm::vec2)> correctSafeArea_;
};

}  // namespace Quorvel
