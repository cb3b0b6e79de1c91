#include "meta/collectables/ThemeTab.h"

#include "commands/CommandBehaviour.h"
#include "commands/RectTweens.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

COMPONENT(ThemeTab, Component, FIELDS((logo_, MayBeUnbound), face_, newIndicator_, button_))
COMPONENT(ThemeCounter, Component, FIELDS(logo_, meterFill_, counter_, completeMark_, button_))

void ThemeTab::SetLogo(const std::string& address) { Lookups::Assets().LoadOnImage(address, logo_); }

void ThemeTab::Move(bool hide) {
  constexpr double duration = 0.1;
  const glm::vec2 place(0, hide ? 22 : 0);
  motion_.Stop();
  motion_ =
      Commands::RunOn(Commands::Parallel(Commands::MoveToSeparateEase(face_, place, duration),
                                         Commands::ScaleTo(face_->Object(), hide ? 0.9f : 1.1f, duration)),
                      *this);
}

void ThemeCounter::SetLogo(const std::string& address) { Lookups::Assets().LoadOnImage(address, logo_); }
void ThemeCounter::SetCounter(int count, int total) {
  SetCounter(*counter_, static_cast<float>(count), total, meterFill_.Get());
  completeMark_->SetActive(total > 0 && count == total);
}
void ThemeCounter::SetCounter(Label& counter, float count, int total, UiImage* meterFill, bool asPercents) {
  const float share = total > 0 ? count / static_cast<float>(total) : 0;
  counter.SetText(asPercents ? fmt::format("{:.0f}%", share * 100)
                             : fmt::format("{}/{}", static_cast<int>(count), total));
  if (meterFill && total > 0) meterFill->SetFillAmount(share);
}

}  // namespace Quorvel
