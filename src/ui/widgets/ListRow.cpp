#include "ui/widgets/ListRow.h"

#include "ui/widgets/RowList.h"

namespace Quorvel {

COMPONENT(ListRow, Component, FIELDS(picture_, name_, note_, (button_, MayBeUnbound)),
          METHODS(OnButtonClicked))

void ListRow::Set(std::string name, std::string note, SpriteRef picture) {
  name_->SetText(std::move(name));
  note_->SetText(std::move(note));
  if (picture) picture_->SetSprite(std::move(picture));
}

void ListRow::OnButtonClicked() {
  if (auto* list = Object().GetAbove<RowList>()) list->Choose(Object());
}

}  // namespace Quorvel
