#pragma once

#include "commands/CommandQueue.h"
#include "engine/ui/UiImage.h"
#include "view/BaseView.h"

namespace Quorvel {

// One of the stars that a level's score earns. It hops when it is lit.
class ScoreViewStar : public Component {
  COMPONENT_BODY(ScoreViewStar)
 public:
  void Reset();
  void SetStar(bool starred);

 protected:
  void OnFrame() override;

 private:
  Handle<UiImage> noStarImage_, starImage_, starShadowImage_;
  CommandQueue queue_;
  bool currentStarred_ = false;
};

// A bar that fills with the score; each star stands at a third of it, whatever it takes to earn.
class ScoreView : public View::BaseView<Result::ScoreResult> {
  COMPONENT_BODY(ScoreView)
 public:
  void SetConstraints(GameConstraints constraints) override;
  void Reset() override;
  Routine Show(std::shared_ptr<const Result::ScoreResult> result) override;

 protected:
  void OnFrame() override;

 private:
  void ShowScore(float score);  // as a share of what all stars take
  void SetScore(float score, const std::array<bool, 3>& stars);

  Handle<UiImage> starBar_;
  std::vector<Handle<ScoreViewStar>> starViews_;
  std::vector<float> starScores_;
  float starScore_ = 0;
  std::unique_ptr<CommandQueue> scoreQueue_;
};

}  // namespace Quorvel
