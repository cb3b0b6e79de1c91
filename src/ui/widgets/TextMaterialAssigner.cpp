#include "ui/widgets/TextMaterialAssigner.h"

#include "framework/DataFramework.h"

namespace Quorvel {

COMPONENT(TextMaterialAssigner, Component, FIELDS(styleToUse_, (text_, MayBeUnbound)))

void TextMaterialAssigner::OnStart() {
  Label* label = text_ ? text_.Get() : Object().Get<Label>();
  if (!label || styleToUse_ == FontStylesFallbackManager::CustomFontStyles::Custom) return;
  const auto& style =
      DataFramework::Instance()->AddressablesFontStylesFallbackManager().GetMaterial(styleToUse_);
  if (style) label->SetOwnStyle(*style);
}

}  // namespace Quorvel
