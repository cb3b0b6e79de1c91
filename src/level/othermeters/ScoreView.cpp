/*
 * Fills a bar with the score and lights or puts out the stars that go with it. InitScore brings
 * the thresholds that ShowScore measures against, so it has to come before scores; later records
 * go to SetScore, which eases the bar to the new value and tells each star its state. The stars
 * and the bar run their own queues, driven by OnFrame, so neither waits for the other.
 */
#include "level/othermeters/ScoreView.h"

#include "commands/ColorTweens.h"
#include "commands/TransformTweens.h"
#include "core/Assert.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "model/Cast.h"
#include "model/results/CounterResults.h"
#include "view/RecordGuard.h"

namespace Quorvel {

COMPONENT(ScoreViewStar, Component, FIELDS(noStarImage_, starImage_, starShadowImage_))
COMPONENT(ScoreView, ViewCore, FIELDS(starBar_, starViews_))

void ScoreViewStar::Reset() {
  // Runs what is queued to its end first, or a leftover step would change the images after they
  // are set here.
  queue_.RunToEnd();
  currentStarred_ = false;
  starImage_->SetEnabled(false);
  noStarImage_->SetEnabled(true);
}

void ScoreViewStar::SetStar(bool starred) {
  // Remembers the state asked for, not the one shown, so repeating it with each new score starts
  // no second hop.
  if (std::exchange(currentStarred_, starred) == starred) return;
  if (!starred) {
    // Queued too, so a star taken back in mid-hop lands before it goes out.
    queue_.Enqueue(Commands::Do([this] {
      noStarImage_->SetEnabled(true);
      starImage_->SetEnabled(false);
      starShadowImage_->SetEnabled(true);
    }));
    return;
  }
  SceneObject& star = starImage_->Object();
  queue_.Enqueue(Commands::Do([this] {
                   UiRect::Of(starImage_->Object())->SetAnchoredPosition(glm::vec2(0));
                   starImage_->SetAlpha(0);
                   starImage_->SetEnabled(true);
                   PlayAudio(SoundEffectType::Stars);
                 }),
                 Commands::AlphaTo(starImage_, 1, 0.3, Ease::InOutSin()), Commands::Do([this] {
                   noStarImage_->SetEnabled(false);
                   starShadowImage_->SetEnabled(false);
                 }),
                 Commands::MoveBy(star, {0, 12.5f, 0}, 0.2, {}, true),
                 Commands::MoveBy(star, {0, -12.5f, 0}, 0.1, {}, true),
                 Commands::Do([this] { starShadowImage_->SetEnabled(true); }));
}

void ScoreViewStar::OnFrame() {
  if (queue_.HasWork()) queue_.Update(GetEngine().DeltaTime());
}

void ScoreView::SetConstraints(GameConstraints constraints) {
  BaseView::SetConstraints(constraints);
  Object().SetActive(!Has(constraints, GameConstraints::NoScoreView));
}

void ScoreView::Reset() {
  scoreQueue_.reset();
  starScores_.clear();
  starScore_ = 0;
  starBar_->SetFillAmount(0);
  for (const auto& star : starViews_) star->Reset();
}

Routine ScoreView::Show(std::shared_ptr<const Result::ScoreResult> result) {
  if (Has(gameConstraints_, GameConstraints::NoScoreView)) co_return;
  if (const auto start = Cast<const Result::InitScore>(result)) {
    Assert::AreEqual(starViews_.size(), start->StarScores.size(), "StarScores");
    starScores_ = start->StarScores;
  } else if (const auto up = Cast<const Result::IncreaseScore>(result)) {
    SetScore(up->Score, up->Stars);
  } else if (const auto down = Cast<const Result::ReverseIncreaseScore>(result)) {
    SetScore(down->Score, down->Stars);
  } else {
    co_yield CommandDelegate(View::SkipRecord(result.get(), *this));
  }
}

void ScoreView::SetScore(float score, const std::array<bool, 3>& stars) {
  // Reads the value now shown, so a score that comes in midway eases on from where the bar stands,
  // once the old queue is replaced.
  const Ref<float> shown([this] { return starScore_; }, [this](const float& value) { ShowScore(value); });
  scoreQueue_ = std::make_unique<CommandQueue>();
  scoreQueue_->Enqueue(Commands::ChangeTo(shown, score, 0.2, Ease::InOutSin()));
  for (std::size_t i = 0; i < starViews_.size() && i < stars.size(); ++i) starViews_[i]->SetStar(stars[i]);
}

void ScoreView::ShowScore(float score) {
  starScore_ = score;
  float before = 0, fill = 0;
  for (const float threshold : starScores_) {
    // With thresholds 100, 300 and 600, a score of 200 fills the first third, half of the second
    // and none of the last: 0.5 in all. Equal thresholds would divide by 0, so such a third counts
    // as full.
    const float way = threshold - before;
    fill +=
        (way > 0 ? std::clamp((score - before) / way, 0.f, 1.f) : 1) / static_cast<float>(starScores_.size());
    before = threshold;
  }
  starBar_->SetFillAmount(fill);
}

void ScoreView::OnFrame() {
  if (scoreQueue_) scoreQueue_->Update(GetEngine().DeltaTime());
}

}  // namespace Quorvel
