#pragma once

#include <deque>

#include "commands/CommandQueue.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "level/ComboViewStep.h"
#include "view/LevelViews.h"

namespace Quorvel {

class ChestViewNew;
class StockView;
class UndoView;

// The combo meter: a lantern for each card of the current combo, the star that a full row earns, and what
// comes with it.
//
// Rewards play on a queue of their own while the game goes on. What the next combo has collected meanwhile
// shows when its row comes up. Whoever finishes all animations (View::RunToEndHandler) repeats that until
// HasWork is false.
class ComboViewNew : public View::BaseComboView {
  COMPONENT_BODY(ComboViewNew)
 public:
  template <class T>
  using Record = std::shared_ptr<const T>;

  void Init(Handle<StockView> stock, Handle<UndoView> undo, Handle<ChestViewNew> chestViewNew);
  void SetConstraints(GameConstraints constraints) override;
  void Reset() override;
  Routine Show(Record<Result::ComboResult> result) override;
  std::optional<glm::vec3> GetNextStepPosition(int index, int comboLength) const override;

  bool HasWork() const;
  void SetRewardType();  // a crown in the crown run, else a star
  void WaitForFTUE(bool waits) { awaitFtue_ = waits; }

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  // One combo. Records change the latest row; the first one shows. A colour on its way to a row that was
  // replaced meanwhile lights nothing.
  struct Row {
    std::vector<ComboColor> colors;
    Result::ComboRewardKind additionalReward = Result::ComboRewardKind::Gold;
  };
  using RowPointer = std::shared_ptr<Row>;
  struct Spark {  // on its way from a played card
    RowPointer row;
    std::size_t step = 0;
    ComboColor color{};
    double time = 0;
  };

  Routine ShowInitCombo(Record<Result::InitCombo> result);
  Routine ShowIncreaseCombo(Record<Result::IncreaseCombo> result);
  Routine ShowResetCombo(Record<Result::ResetCombo> result);
  Routine ShowRewardCombo(Record<Result::RewardCombo> result);
  Routine ShowReverseIncreaseCombo(Record<Result::ReverseIncreaseCombo> result);
  Routine ShowReverseResetCombo(Record<Result::ReverseResetCombo> result);
  Routine ShowReverseRewardCombo(Record<Result::ReverseRewardCombo> result);
  static RowPointer MakeRow(int length, const std::vector<Result::ComboRewardKind>& additionalRewards);
  Routine PresentReward(Record<Result::RewardCombo> result, RowPointer full);
  Routine BringCards(Record<Result::RewardCombo> result, glm::vec2 place);
  void ShowNextRow(const RowPointer& full);
  void ReplaceRow(std::vector<ComboColor> colors, bool fromReverse);
  void UpdateView(bool fromReverse = false);
  void Land(const Spark& spark);
  CommandDelegate DropStar();
  CommandDelegate Shake() const;
  static float WidthBeside(int length);
  float StepWidth(int length) const;
  float StepX(int index, int length) const;

  std::vector<Handle<ComboViewStep>> steps_;
  Handle<UiRect> backgroundPanel_;
  Handle<SceneObject> reward_;  // the star or crown with its picture of how far it is earned
  Handle<UiImage> rewardImageBack_, rewardImage_;
  Handle<SceneObject> additionalCardRewardHolder_;
  Handle<UiImage> additionalCardReward_;
  Handle<Label> comboBoostText_;
  TemplateRef rewardBurst_;
  SpriteRef starSprite_, starBackSprite_, crownSprite_, crownBackSprite_, cardSprite_, wildcardSprite_;
  float stepWidth_ = 74;

  Handle<StockView> stock_;
  Handle<UndoView> undo_;
  Handle<ChestViewNew> chestViewNew_;
  std::deque<RowPointer> rows_;
  std::vector<Spark> sparks_;
  std::unique_ptr<CommandQueue> queue_;
  std::shared_ptr<CommandQueue> breaking_;  // shows that a combo was lost
  Subscription runToEnd_, cardMissing_;
  bool awaitFtue_ = false, isHurried_ = false;
};

constexpr double SparkFlight = 2.0 / 3;  // seconds, from the played card to its place in the row

void ReportCombo(const Result::RewardCombo& result);   // to analytics
void PlayCardsReward(bool isWildcard, bool isDouble);  // the sound of cards that a combo brings

}  // namespace Quorvel
