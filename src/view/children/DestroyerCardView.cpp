#include "view/children/DestroyerCardView.h"

namespace Quorvel::View {

COMPONENT(DestroyerCardView, ChildCardView<>, FIELDS(removeAmount_, contentGO_))

void DestroyerCardView::UpdateContent(const DestroyerCardViewContent& content) {
  if (removeAmount_) removeAmount_->SetText(std::to_string(content.destroyerAmount));
}

void DestroyerCardView::SetYRotation() {
  const glm::vec3 angles = Object().LocalEulerAngles();
  Object().SetLocalEulerAngles({angles.x, 180, angles.z});
}

void DestroyerCardView::ShowEditorContent(bool isShown) {
  if (contentGO_) contentGO_->SetActive(isShown);
}

}  // namespace Quorvel::View
