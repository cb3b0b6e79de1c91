#include "view/children/CoinEffect.h"

#include "commands/ColorTweens.h"
#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "core/Assert.h"

namespace Quorvel::View {

COMPONENT(CoinEffect, Component, FIELDS(coinImage_, coinText_))

void CoinEffect::InitAndPlay(Component* view, int coins) {
  using namespace Commands;
  Assert::IsNotNull(view, "view");
  if (!view || !coinImage_ || !coinText_) return;
  coinText_->SetText(fmt::format("+{}", coins));
  SceneObject& coin = coinImage_->Object();
  SceneObject& text = coinText_->Object();
  coin.SetLocalScale(glm::vec3(0));
  text.SetLocalScale(glm::vec3(0));
  const auto pop = [](SceneObject& object) {
    return Sequence(ScaleTo(object, 1.25f, 0.1, Ease::InSin()), ScaleTo(object, 1, 0.1, Ease::OutSin()));
  };
  RunOn(Sequence(WaitForSeconds(0.1), Parallel(pop(coin), pop(text)),
                 Parallel(MoveBy(Object(), {0, 1, 0}, 0.5, Ease::InQuad()),
                          Delayed(0.25, Parallel(ScaleTo(coin, 1.5f, 0.25, Ease::InOutSin()),
                                                 AlphaTo(coinImage_, 0, 0.25, Ease::InOutSin()),
                                                 AlphaTo(coinText_, 0, 0.25, Ease::InOutSin())))),
                 Commands::Destroy(Object())),
        *view);
}

}  // namespace Quorvel::View
