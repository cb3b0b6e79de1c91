#pragma once

#include <typeindex>

#include "commands/Commands.h"
#include "commands/Ref.h"
#include "engine/animation/Animator.h"
#include "engine/input/PointerEvent.h"
#include "engine/render/SortingGroup.h"
#include "engine/template/Template.h"
#include "model/results/GameResults.h"
#include "view/CardViewParts.h"
#include "view/Highlightable.h"
#include "view/InputHandler.h"

namespace Quorvel::View {

class BaseComboView;
class BoardLayout;
class ChestViewNew;
class ShardBarView;
class ShardOnCardView;
class StockView;
class WasteView;
class WinStreakRewardsAreaView;

// One card on screen, wherever it lies. It draws back, edge and shadow itself; all that depends on the kind
// of card is drawn by its child views.
//
// The back shows at a local y angle of 0, the front at 180. The sides change when the card stands on its
// edge.
//
// A card has two queues. Most of what runs in the main queue makes the card deaf to taps until it has come
// far enough to be read; what runs in the interruptible one, like the shake of a refused card, is finished at
// once and the tap counts.
//
// Animations marked "queued" play when the card's main queue reaches them. Routines and commands do nothing
// until the caller runs them; where it says so, the caller then waits for the end.
class CardView : public Component, public PointerDownHandler, public IHighlightable {
  COMPONENT_BODY(CardView)
 public:
  static constexpr int DefaultLayerOrder = 0, UnderCardLayerOrder = -1;
  static constexpr float SpecialLayerZ = 0.8f;  // how far playable cards among flowers come forward
  static constexpr float MaxLevelCardY = 5;
  // Triggers of the spark: by suit, else by colour, else gold.
  static constexpr const char *matchClubsKey = "MatchClubs", *matchHeartsKey = "MatchHearts",
                              *matchDiamondsKey = "MatchDiamonds", *matchSpadesKey = "MatchSpades",
                              *matchRedKey = "MatchRed", *matchBlackKey = "MatchBlack",
                              *matchGoldKey = "MatchGold";

  // --- set-up and pose (positions and angles are local, angles in degrees)
  void Init(IInputHandler* inputHandler, int cardId, bool isAlwaysOnFrontSide, int goldOnCard,
            int distributedShard);
  void InitPositionAndRotation(const glm::vec3& position, const glm::vec3& rotation);
  const glm::vec3& DefaultPosition() const { return defaultPosition_; }  // where it rests
  const glm::vec3& DefaultRotation() const { return defaultRotation_; }
  // How it leans on the table, in degrees: the same for both sides, and while it turns over.
  Ref<float> LeanRef();
  float RestingLean() const { return isAlwaysOneSide_ ? -defaultRotation_.z : defaultRotation_.z; }
  int CardId() const { return cardId_; }
  bool IsBoosterCard() const { return isBoosterCard_; }
  bool ShowsBack() const;
  bool LiesOpen() const { return liesOpen_ || isAlwaysOneSide_; }  // or is being turned up

  // --- child views, by their class
  template <class T>
  bool HasChildView() const {
    return FindChildView(typeid(T)) != nullptr;
  }
  // None when the card has no such view.
  template <class T>
  T* GetChildViewOrDefault() const {
    return static_cast<T*>(FindChildView(typeid(T)));
  }
  // The same, but a missing one is an error in the log.
  template <class T>
  T* GetChildView() const {
    return static_cast<T*>(ExpectChildView(typeid(T)));
  }
  // Made from the template when the card has none yet. None when the template has no T, which is logged.
  template <class T>
  T* GetOrAddChildView(const TemplateRef& blueprint) {
    if (T* view = GetChildViewOrDefault<T>()) return view;
    SceneObject* object = CreateChild(blueprint);
    return static_cast<T*>(TakeChild(object, object ? object->Get<T>() : nullptr, typeid(T)));
  }
  template <class T>
  void RemoveChildView() {
    if (T* view = GetChildViewOrDefault<T>()) RemoveChildView(*view);
  }
  void RemoveChildView(ChildCardView<>& view);
  void RemoveAllChildViews();
  template <class T>
  void EnableOnlyOneChildView() {
    EnableOnlyOneChildView(typeid(T));
  }
  void EnableOnlyOneChildView(const std::type_info& cardViewType);
  std::vector<ChildCardView<>*> ChildCardViews() const;  // in the order they were added

  void ActivateContent(CardViewRenderMode renderMode);
  void SetOneSidedCardRendererMode(CardViewRenderMode renderMode);
  void SetCardViewHolderStat(CardViewHolderStat stat);
  void ActivateGrass(bool isActive);
  bool ReparentThickness();  // edge and outline go with the face that shows

  // --- command queues
  void AddCommands(const CommandList& commands);  // to the main queue, without blocking taps
  // The others block taps while they run. With `yieldAndWait` the caller gets the command and must run it.
  CommandDelegate InternalDoCommand(const std::shared_ptr<CommandQueue>& queue, CommandDelegate command,
                                    bool yieldAndWait);
  CommandDelegate DoCommand(CommandDelegate command, bool yieldAndWait = false);
  CommandDelegate DoSequence(CommandList commands, bool yieldAndWait = false);
  CommandDelegate DoParallel(CommandList commands, bool yieldAndWait = false);
  CommandDelegate DoCommandInterruptable(CommandDelegate command);
  void FinishQueuesIfNeeded();
  // Also with commands that came since the last frame.
  bool IsMainUpdating() const { return mainQueue_ && mainQueue_->HasWork(); }
  bool IsInterruptableUpdating() const { return interruptableQueue_ && interruptableQueue_->HasWork(); }
  bool IsUpdating() const { return IsMainUpdating() || IsInterruptableUpdating(); }
  const std::shared_ptr<CommandQueue>& MainQueue() const { return mainQueue_; }
  const std::shared_ptr<CommandQueue>& InterruptableQueue() const { return interruptableQueue_; }
  CommandList CreateCommands(const CommandStruct& command);  // to be run side by side

  // --- layers, depth, playability
  void BringUpFront();
  void BringDownToDefault();
  // Brings a playable card among flowers forward, and the others back. `forceReset` always brings it back.
  void UpdateDepth(float layer, bool forceReset);
  void SetPlayable();  // only where it is known to be unplayable
  void ShowPlayability(bool isPlayable);
  bool IsPlayable() const { return isPlayable_.value_or(true); }

  // --- parts
  const Handle<TapArea>& Box2D() const { return box2D_; }
  const Handle<SpriteRenderer>& BackRenderer() const { return backRenderer_; }
  const Handle<SceneObject>& ContentAnchor() const { return contentAnchor_; }
  const Handle<SceneObject>& AnimatableShadow() const { return shadowRoot_; }
  const Handle<SceneObject>& GetConnectionPoint() const { return connectionPointAnchor_; }
  const Handle<SceneObject>& GoldOnCard() const { return goldOnCard_; }
  const Handle<SceneObject>& SeedsHolder() const { return grassOnBack_; }
  const Handle<ShardOnCardView>& GetShardOnCardView() const { return shardOnCardView_; }
  const Ref<float>& AlphaRef() const { return alphaRef_; }  // of the back and all child views

  // --- marks, taps, highlight
  void SetShardOnCardView();
  CommandDelegate SetCurrencyOnCard(bool isActive);
  IInputHandler* InputHandler() const { return inputHandler_; }  // gets the card's taps
  bool InputBlocked() const { return inputBlocked_; }
  void OnPointerDown(const PointerEvent& event) override;
  void OverwriteHighlightable(const CardView& card);
  void OverwriteHighlightable(Handle<Highlightable> newHighlightable);
  bool IsHighlightableOverwritten() const { return isHighlightableOverwritten_; }
  Handle<Highlightable> GetHighlightable() const override { return highlightable_; }
  void UpdateThicknessAndShadow();

  // --- turning over (nothing happens to a card that lies so already)
  void ShowShowCard(bool canShowBack);             // queued
  Routine ShowReverseShowCard(bool canShowFront);  // queues
  CommandDelegate ShowCardFront(Ref<float> yRef, glm::quat rotateValue, float throwDuration, bool isReverse);
  CommandDelegate ShowCardBack(Ref<float> yRef, glm::quat rotateValue, float throwDuration, bool isReverse);
  static void HideCardContentBehindCurtain(CardView& card);
  void AppearOpen();  // at once, of a card that was just made

  // --- between stock, waste and board: these queue, and the caller does not wait unless it says so
  Routine ShowDrawCard(Handle<WasteView> waste);
  Routine ShowReverseDrawCard(Handle<StockView> stock);
  // The caller waits for most of the flight when there is a connection index.
  Routine ShowMatchCard(Handle<WasteView> waste, Handle<BaseComboView> combo, int comboIndex, int comboLength,
                        std::optional<Suit> suit, std::optional<CardColor> color,
                        std::optional<int> connectionIndex = {});
  // Starts at once and goes on without the card.
  CommandDelegate ShowSpark(Handle<BaseComboView> comboView, std::optional<glm::vec3> target,
                            std::optional<Suit> suit, std::optional<CardColor> color, bool onFire);
  Routine ShowReverseMatchCard(CardDefinition::ViewData data, Handle<BoardLayout> board);
  Routine ShowCardFall(std::function<void()> endAction);
  Routine ShowCardNotPlayable(TemplateRef unplayableCardBlueprint);  // on the interruptible queue
  Routine ShowMissMatch(TemplateRef unplayableCardBlueprint);

  // --- into a constraint and back: the caller waits
  struct CuttingTools {
    Handle<CardView> card;
    Handle<SceneObject> tool;  // carries the card
    Handle<SceneObject> cut;   // lies on the constraint card
  };
  // `updateConstraint` is called `eagerUpdateTime` before the end: above 0 and below 7/90 seconds.
  Routine ShowMoveToConstraint(Handle<CardView> constraintCard, CuttingTools cuttingTools,
                               float eagerUpdateTime, std::function<void()> updateConstraint);
  Routine ShowReverseMoveToConstraint(Handle<CardView> constraintCard, Handle<WasteView> waste);

  void ShowMovingCard(const glm::vec3& position, float delay);  // queued
  // Runs the command with the card above all others. The caller waits for the end command only.
  Routine WithBringingUpFront(CommandDelegate mainCommand, bool yieldAndWait,
                              CommandDelegate customAwaitableEndCommand);
  CommandDelegate AlphaTo(float target, float duration, bool lockShadow);
  void DissolveByMagicWand(Handle<SceneObject> dissolveEffect, std::function<void()> selfDestroy,
                           float duration);  // queued
  CommandDelegate FadeBoosterDarkAway();
  void ShowGoldTransition(Handle<ChestViewNew> newChest, std::optional<glm::vec3> position = {},
                          std::optional<glm::quat> rotation = {}, bool force = false, bool noSprite = false);
  void ShowShardTransition(Handle<ShardBarView> bar, std::optional<glm::vec3> position = {},
                           std::optional<glm::quat> rotation = {}, bool force = false);
  Routine WaitForRevealWhenHidden();
  Routine WaitForShowing();  // of the front
  Routine WaitForLongActivatedCardAnimation();

  // --- arrivals: each activates the card
  void ShowCardAddedToBoard();  // queued
  void ShowCardAddedOnPlace();
  void ShowCardAddedFromBooster(Handle<WinStreakRewardsAreaView> underlay);
  void ShowCardAddedToStock(float delay);  // queued
  // Queued. Returns the time before the other stock cards should make room. `duration` must be above 1/3.
  float ShowCardAddedFromCombo(std::vector<Handle<CardView>> stockCards, const glm::vec2& defaultLocation,
                               float rotationZ, float duration, const glm::vec3& scale, float delay,
                               float movementScale);
  Routine ShowCardAddedFromStockModifier(Handle<Animator> impostor);  // the caller waits
  // The button comes back to the base position, which its parent keeps in place.
  Routine ShowWildcardAddedToWaste(Handle<WasteView> waste, Handle<SceneObject> wildcardAnimation,
                                   Handle<SceneObject> wildcardButtonTransform,
                                   glm::vec3 addWildcardButtonBasePosition);
  static CommandDelegate BumpFromImpact(Handle<SceneObject> card, float bumpHeight, float halfDuration);
  CommandDelegate WaitForStreakSkip(bool skipStreakStartValue, int length, std::function<void()> onSkip);

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  struct Child {
    std::type_index Type;
    Handle<ChildCardView<>> View;
  };
  ChildCardView<>* FindChildView(const std::type_info& type) const;
  ChildCardView<>* ExpectChildView(const std::type_info& type) const;
  SceneObject* CreateChild(const TemplateRef& blueprint);
  ChildCardView<>* TakeChild(SceneObject* object, ChildCardView<>* view, const std::type_info& type);
  void AddRotation(CommandList& commands, const CommandStruct& command, float duration);
  void AddScale(CommandList& commands, const CommandStruct& command, float toDuration, float backDuration);
  static void AddActions(CommandList& commands, const CommandStruct& command, float duration);
  bool TryParentToThickness(ChildCardView<>& view);
  void UpdateDimming();
  Routine DrawProper(Handle<WasteView> waste);
  void TurnToFront(float remainingTime);
  // Ticks or finishes a queue. What breaks in it is logged and dropped with the rest of the queue, so that
  // the card can go on.
  void Drive(std::shared_ptr<CommandQueue> CardView::* queue, std::optional<double> deltaTime);
  void ReturnSpark();
  void LowerByOne();
  float Lift() const;                         // the part of a throw's speed that keeps the card in the window
  CommandDelegate Fly(CommandStruct motion);  // built when it starts: the card may still be moving now
  Routine Refuse(const TemplateRef& blueprint);
  void EndRefusal();  // gives a card that still shakes back to its place: needed before anything moves it
  void AttachToTool(const CuttingTools& cuttingTools);
  void StartFromBelow();
  void ForgetMove();  // edge and shadow stay where they are until the card moves again

  // Set by the template.
  Handle<SortingGroup> sortingGroup_;
  Handle<TapArea> box2D_;
  Handle<SceneObject> contentAnchor_;
  Handle<SpriteRenderer> backRenderer_, backOutline_;
  Handle<SpriteRenderer> thickness_, thicknessOutline_;  // the card's edge, a little below the card
  Handle<SpriteRenderer> shadow_;
  Handle<SceneObject> shadowRoot_;
  Handle<SceneObject> comboSpark_;
  Handle<Animator> comboSparkAnimator_;
  Handle<Highlightable> highlightable_;
  Handle<SpriteRenderer> dimmingEffect_;
  Handle<SceneObject> connectionPointAnchor_;
  Handle<SceneObject> goldOnCard_;
  Handle<SpriteRenderer> goldOnCardSprite_;
  Handle<ShardOnCardView> shardOnCardView_;
  Handle<SceneObject> grassOnBack_;
  // Throws: speed upwards and gravity, in local units and seconds.
  float wildcardAddedToWaste_v0_ = 0, wildcardAddedToWaste_g_ = 0;
  float drawCard_v0_ = 0, drawCard_g_ = 0;
  float reverseDrawCard_v0_ = 0, reverseDrawCard_g_ = 0;
  float showCard_v0_ = 0, showCard_g_ = 0;
  float reverseShowCard_v0_ = 0, reverseShowCard_g_ = 0;
  float matchCard_v0_ = 0, matchCard_g_ = 0;
  float reverseMatchCard_v0_ = 0, reverseMatchCard_g_ = 0;
  float distanceForMaxConstraintTime_ = 1, maxConstraintTime_ = 1;

  std::vector<Child> childCardViews_;
  std::shared_ptr<CommandQueue> mainQueue_, interruptableQueue_;
  IInputHandler* inputHandler_ = nullptr;
  Subscription runToEnd_;
  Ref<float> alphaRef_;
  glm::vec3 defaultPosition_{0}, defaultRotation_{0};
  glm::vec3 sparkRest_{0};  // where the spark waits
  RoutineHandle sparkFlight_;
  std::optional<bool> isPlayable_;
  int cardId_ = 0, goldOnCardValue_ = 0, shardOnCardValue_ = 0;
  SpriteRef shardSprite_, shardGlowSprite_;
  Handle<SceneObject> shadowAnimatedScaleSource_;  // the tool that carries the card
  Handle<SceneObject> seenSource_;                 // whose pose edge and shadow follow so far
  std::uint32_t seenPose_ = 0;
  Handle<SceneObject> refusal_;  // the shake that holds the card
  Handle<WinStreakRewardsAreaView> rewardsArea_;
  CardViewHolderStat cardViewHolderStat_ = CardViewHolderStat::None;
  bool liesOpen_ = false, isAlwaysOneSide_ = false, isShadowAlphaLocked_ = false, hasGrass_ = false;
  bool inputBlocked_ = false, isBoosterCard_ = false, isHighlightableOverwritten_ = false;
};

}  // namespace Quorvel::View
