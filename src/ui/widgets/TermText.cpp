#include "ui/widgets/TermText.h"

#include "core/services/Localization.h"

namespace Quorvel {

COMPONENT(TermText, Component, FIELDS(term_))

void TermText::OnEnabled() {
  Write();
  textsChanged_ = ILocalization::TextsChanged.Subscribe([this] { Write(); });
}

void TermText::SetTerm(std::string term) {
  term_ = std::move(term);
  Write();
}

void TermText::Write() {
  Label* label = term_.empty() ? nullptr : Object().Get<Label>();
  if (label) label->SetText(Translate(term_));
}

}  // namespace Quorvel
