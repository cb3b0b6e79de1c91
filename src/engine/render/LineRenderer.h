#pragma once

#include "base/Curve.h"
#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"

namespace Quorvel {

// A band through points, as for ropes and trails: it faces the camera, joints are mitred, and a picture may
// repeat along it.
class LineRenderer : public Renderer {
  COMPONENT_BODY(LineRenderer)
 public:
  const std::vector<glm::vec3>& Points() const { return points_; }
  void SetPoints(std::vector<glm::vec3> points);
  void SetPointCount(std::size_t count);  // new ones lie on the last one
  void SetPoint(std::size_t index, const glm::vec3& point);

  float StartWidth() const { return startWidth_; }
  void SetWidth(float start, float end);
  void SetColors(const Color& start, const Color& end);
  void SetGradient(Gradient gradient);
  // The picture's left side begins at the first point. Without a tile length it is stretched over the line.
  void SetSprite(SpriteRef sprite, float tileLength = 0);

  void Draw(DrawList& list) override;

 private:
  std::vector<glm::vec3> points_;
  bool isWorldSpace_ = false;  // else points are in the object's own space
  float startWidth_ = 0.1f, endWidth_ = 0.1f;
  Gradient gradient_;
  Color color_;
  SpriteRef sprite_;
  float tileLength_ = 0;
};

}  // namespace Quorvel
