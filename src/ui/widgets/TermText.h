#pragma once

#include "engine/text/Label.h"

namespace Quorvel {

// Writes a translated text into the label beside it: { "name": "text", "set": { "term": "pu_message_ok" } }.
// Without a term the label keeps what it has.
class TermText : public Component {
  COMPONENT_BODY(TermText)
 public:
  void SetTerm(std::string term);

 protected:
  void OnEnabled() override;
  void OnDisabled() override { textsChanged_ = {}; }

 private:
  void Write();
  std::string term_;
  Subscription textsChanged_;
};

}  // namespace Quorvel
