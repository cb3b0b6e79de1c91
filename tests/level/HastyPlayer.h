#pragma once

#include "core/extension/Extensions.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "level/ComboViewStep.h"
#include "tests/level/LevelOnScreen.h"
#include "tests/model/RandomBoard.h"
#include "view/AssetProvider.h"
#include "view/children/CardDeckView.h"
#include "view/children/SeedConstraintCardView.h"
#include "view/EffectsRoot.h"

namespace Quorvel::Testing {

// The level screen and a player in a hurry: taps, draws and undos at any moment of any animation. Whenever
// all has come to rest, the screen shows what the rules say.
class HastyPlayer {
 public:
  explicit HastyPlayer(LevelOnScreen& level) : level_(level), engine_(level.World), screen_(*level.Screen) {}
  virtual ~HastyPlayer() = default;

  std::string Story;
  // What is not shown as the rules have it, or nothing.
  std::string Play(std::uint64_t seed) {
    Extension::SeedRandom(seed);
    random_ = Random(seed);
    Begin();
    for (int action = 0; action < 120 && !IsOver(); ++action) {
      StepFrames(random_.Next(4) > 0 ? random_.Next(40) : 1);
      Act();
      if (random_.Next(6) > 0) continue;
      const std::string difference = Rest();
      if (!difference.empty()) return difference;
    }
    return Rest();
  }

 protected:
  virtual void Begin() {
    definition_ = std::make_shared<GameDefinition>();
    definition_->Name = "test";
    definition_->Board = RandomBoard(random_).Make(random_.Next(2) == 0);
    for (BoardDefinition* board = definition_->Board.get(); board; board = board->NextBoard.get()) {
      for (const auto& card : board->Cards) {
        Suit(*card);
        if (random_.Next(2) == 0) card->View.Rotation = random_.Next(-80, 80);
        for (const auto& place : card->markedCardDefinations) place->View.Rotation = card->View.Rotation;
      }
    }
    level_.Open(definition_);
  }
  virtual bool IsOver() const { return screen_.IsEnding(); }
  virtual void Tell(const std::string& words) { Story += words; }

  Game& Level() { return *screen_.Model(); }
  void StepFrames(int frames) {
    for (; frames > 0; --frames) engine_.Step(random_.Next(16, 80) / 1000.0);
  }

  virtual void Act() {
    const int choice = random_.Next(20);
    if (choice == 0) {
      Tell(" hurry");
      View::RunToEndHandler().Raise();
    } else if (choice < 4) {
      Tell(" undo");
      screen_.OnUndoButtonClicked();
    } else if (Level().Stock().IsEmpty() && choice < 8) {
      Tell(" cards");
      screen_.OnDrawNewCardsButtonClicked();
    } else {
      Tap();
    }
  }

  // Mostly a card that can be played, sometimes any, and else the stock.
  void Tap() {
    const Card* top = Level().Waste().Top();
    Quorvel::CardList cards = Level().Board().SamplerPlayableCards();
    std::erase_if(cards, [&](const Card* card) { return !top || !top->CanBePlayedWith(*card); });
    if (random_.Next(10) == 0) cards = Level().Board().Cards();
    if (cards.empty() || random_.Next(6) == 0) cards = Level().Stock().Cards();
    if (cards.empty()) return;
    const int id = Extension::RandomElement(cards, random_)->Id;
    const View::CardContainerCore* place = &level_.Stock();
    if (level_.Board().HasCard(id)) place = &level_.Board();
    if (!place->HasCard(id)) return;
    Tell(fmt::format(" {}", id));
    place->GetCard(id)->OnPointerDown({});
  }

  LevelOnScreen& level_;
  Engine& engine_;
  GameController& screen_;
  Random random_{0};
  double frame_ = 1.0 / 60;  // seconds, while all comes to rest

 private:
  using CardView = View::CardView;

  void Wait(double seconds) {
    for (double time = 0; time < seconds; time += frame_) engine_.Step(frame_);
  }

  static void Suit(CardDefinition& card) {
    // There is no picture of cards that take some away.
    if (auto* modifier = Cast<StockModifierCardDefinition>(&card)) modifier->StockChangeAmount = 2;
    if (card.IceGroupId) card.IsOptional = false;  // the next board would freeze it anew
    if (auto* deck = Cast<CardDeckCardDefinition>(&card)) {
      // Ice that comes or goes with a deck's cards freezes cards that lie open.
      std::erase_if(deck->Cards, [](const auto& dealt) { return Is<DefreezeGroupCardDefinition>(dealt); });
      for (const auto& dealt : deck->Cards) {
        Suit(*dealt);
        dealt->IceGroupId.reset();
      }
    }
  }

  std::string Rest() {
    // One special card can bring about the next for more than a minute.
    for (int frame = 0; frame < 180 * 60 && !level_.IsQuiet(); ++frame) engine_.Step(frame_);
    if (!level_.IsQuiet()) return "the level never comes to rest";
    Wait(3);  // shadows fade, flowers grow, a die flies
    Tell(" |");
    return screen_.IsEnding() ? "" : Compare();
  }

  std::string Compare() {
    std::string difference = CompareIds("board", Level().Board().Cards(), level_.Board());
    if (difference.empty()) difference = ComparePiles();
    if (difference.empty()) difference = CompareCombo();
    if (difference.empty()) difference = CompareChest();
    if (difference.empty()) difference = CompareButtons();
    if (difference.empty()) difference = CompareEffects();
    if (!difference.empty()) return difference;
    const Quorvel::CardList open = Level().Board().PlayableCards();
    for (const Card* card : Level().Board().Cards()) {
      difference = CompareCard(*card, card->IsFrontSideAlways || Contains(open, card->Id));
      if (!difference.empty()) return fmt::format("card {}: {}", card->Id, difference);
    }
    return CompareLooks();
  }

  // The stock lies closed and in order, or new cards are for sale; of the waste only the top card shows.
  std::string ComparePiles() {
    const StockView& stock = level_.Stock();
    std::string difference = CompareIds("stock", Level().Stock().Cards(), stock);
    if (difference.empty() && stock.SellsCards() != Level().Stock().IsEmpty()) {
      difference = stock.SellsCards() ? "a button lies over the stock" : "no new cards are for sale";
    }
    for (int i = 0; difference.empty() && i < static_cast<int>(stock.CardIds().size()); ++i) {
      const Card& card = *Level().Stock().Cards()[static_cast<std::size_t>(i)];
      CardView& view = *stock.GetCardByIndex(i);
      if (view.CardId() != card.Id || view.ShowsBack() == card.IsFrontSideAlways ||
          !IsAt(view, stock.GetCardPositionByIndex(i))) {
        difference = fmt::format("card {} in the stock, place {}", view.CardId(), i);
      } else {
        difference = ComparePose(view, 0);
      }
    }
    if (!difference.empty() || !Level().Waste().Top()) return difference;
    const auto& waste = level_.Waste();
    const int top = Level().Waste().Top()->Id;
    difference = CompareIds("waste", {Level().Waste().Top()}, waste);
    if (difference.empty() &&
        (waste.GetCard(top)->ShowsBack() || !IsAt(*waste.GetCard(top), waste.GetCardPosition()))) {
      difference = fmt::format("card {} on the waste", top);
    }
    if (difference.empty()) difference = ComparePose(*waste.GetCard(top), 0);
    return difference.empty() ? CompareValue(*Level().Waste().Top(), *waste.GetCard(top)) : difference;
  }

  // Which others fit. Some show nothing but a suit.
  static std::string CompareValue(const Card& card, const CardView& view) {
    static constexpr const char* ranks[] = {"2", "3", "4", "5", "6", "7", "8", "9", "10", "J", "Q", "K", "A"};
    static constexpr const char* suits[] = {"club", "diamond", "heart", "spade"};
    const auto* value = Cast<ValueCard>(&card);
    if (!value) return "";
    const auto* swapping = Cast<SwappingValueCard>(&card);
    const char* suit = suits[static_cast<int>(value->Suit())];
    const std::string parts = PartsOf(view),
                      mark = swapping && swapping->SuitOnly
                                 ? fmt::format("cards/suit-{}\n", suit)
                                 : fmt::format("cards/rank-{}-", ranks[static_cast<int>(value->Number())]);
    const bool isRight = parts.contains(mark) && parts.contains(suit);
    return isRight ? "" : fmt::format("card {} shows\n{}not {} of {}", card.Id, parts, mark, suit);
  }

  // How many lanterns are lit.
  std::string CompareCombo() {
    int lit = 0;
    for (const ComboViewStep* step : screen_.View().Combo().Object().AllBelow<ComboViewStep>()) {
      lit += step->Object().IsActive() && step->Object().Find("overlayImage")->LocalScale().x > 0.9f;
    }
    const int played = Level().Combo().CurrentComboIndex();
    return lit == played ? "" : fmt::format("{} lanterns are lit after {} cards", lit, played);
  }

  std::string CompareChest() {
    const auto& chest = Level().Chest();
    for (const auto& [name, count] : {std::pair{"goldLineGO", chest.Gold()},
                                      {"scoreLine", chest.Stars()},
                                      {"diceLineGO", chest.Dice()}}) {
      const SceneObject* line = screen_.View().Chest().Object().Find(fmt::format("rewardsPanelCG/{}", name));
      const std::string& shown = line->Get<Label>()->Text();
      const bool isRight = shown.starts_with(Extension::AsGoldString(count) + "\u00a0");  // and its icon
      if (line->ActiveSelf() && !isRight) return fmt::format("{}: {} in place of {}", name, shown, count);
    }
    return "";
  }

  // Undo is offered when the rules allow it. The button for wildcards lies opposite, in any window. Who can
  // buy cards can also give up.
  std::string CompareButtons() {
    const SceneObject &undo = screen_.View().Undo().Object(),
                      &wildcard = level_.Waste().AddWildcardButton()->Object();
    if (screen_.View().Undo().UndoButton()->Interactable() != Level().CanShowUndo()) {
      return Level().CanShowUndo() ? "no undo is offered" : "an undo is offered";
    }
    for (const char* name : {"hud/safe/drawNewCards", "hud/safe/quitButton"}) {
      const float size = screen_.Object().Find(name)->LocalScale().x;
      if (level_.Stock().SellsCards() && std::abs(size - 1) > 0.01f)
        return fmt::format("{} has the size {}", name, size);
    }
    if (!undo.IsActive() || !wildcard.IsActive()) return "";
    const glm::vec3 off = wildcard.Position() - undo.Position() * glm::vec3(-1, 1, 1);
    const bool isThere = glm::length(off) < 0.01f && wildcard.LocalScale().x > 0.99f &&
                         wildcard.Get<CanvasGroup>()->Alpha() > 0.99f;
    return isThere ? "" : fmt::format("the button for wildcards is off its place by {},{}", off.x, off.y);
  }

  // Beside the cards only clouds stay on the table, and the ropes of the board.
  std::string CompareEffects() {
    std::set<const SceneObject*> cards;
    for (const View::CardContainerCore* place : std::initializer_list<const View::CardContainerCore*>{
             &level_.Board(), &level_.Stock(), &level_.Waste()}) {
      for (const CardView* card : place->GetAllCards()) cards.insert(&card->Object());
    }
    std::set<std::string> left;
    for (const SceneObject* place : {level_.Board().Anchor()->Parent(), &View::EffectsRoot(engine_)}) {
      for (const auto& object : place->Children()) {
        if (!cards.contains(object.get()) && !object->Name().starts_with("Cloud: ") &&
            object->Name() != "board")
          Describe(*object, object->Name(), left);
      }
    }
    return left.empty() ? "" : fmt::format("left on the table: {}", fmt::join(left, ", "));
  }

  static bool IsAt(const CardView& card, const glm::vec3& place) {
    return glm::distance(glm::vec2(card.Object().LocalPosition()), glm::vec2(place)) < 0.001f;
  }

  // Neither askew nor mirrored.
  static std::string ComparePose(CardView& card, double lean) {
    const bool isBackSeen = (card.Object().Rotation() * glm::vec3(0, 0, 1)).z > 0.999f;
    if (card.ShowsBack() != isBackSeen)
      return fmt::format("card {} is seen from the wrong side", card.CardId());
    const float shown = card.LeanRef().Value();
    return std::abs(shown - lean) < 0.1
               ? ""
               : fmt::format("card {} leans by {} in place of {}", card.CardId(), shown, lean);
  }

  static std::string CompareIds(const char* name, const Quorvel::CardList& cards,
                                const View::CardContainerCore& place) {
    const std::set<int> ids = IdsOf(cards), shown = IdsShownBy(place);
    return ids == shown
               ? ""
               : fmt::format("{} has {} but shows {}", name, fmt::join(ids, " "), fmt::join(shown, " "));
  }

  std::string CompareCard(const Card& card, bool isOpen) {
    CardView& view = *level_.Board().GetCard(card.Id);
    const SceneObject& object = view.Object();
    const glm::vec3 place = level_.Board().GetViewDataPosition(card.CurrentView());
    if (!IsAt(view, place)) {
      return fmt::format("at {},{} not {},{}", object.LocalPosition().x, object.LocalPosition().y, place.x,
                         place.y);
    }
    const bool showsFront = std::abs(object.LocalEulerAngles().y - 180) < 1;
    if (showsFront != isOpen || view.BackRenderer()->Enabled() == isOpen) {
      return fmt::format("shows its {} at {}, is {}", view.BackRenderer()->Enabled() ? "back" : "front",
                         object.LocalEulerAngles().y, isOpen ? "open" : "closed");
    }
    if (std::abs(view.RestingLean() - card.View.Rotation) > 0.1) return "forgets how it leans";
    if (!view.Box2D()->Enabled() && !view.HasChildView<View::CardDeckView>()) return "takes no taps";
    if (glm::distance(glm::vec2(object.LocalScale()), glm::vec2(1)) > 0.01f) return "has another size";
    if (view.AlphaRef().Value() < 0.99f) return "is faint";
    const bool showsGold = view.GoldOnCard()->LocalScale().x > 0.99f;
    if (!Level().Board().IsCardUnplayable(card) && showsGold != (card.DistributedGold > 0))
      return fmt::format("{} its {} gold", showsGold ? "shows" : "hides", card.DistributedGold);
    if (const auto* deck = Cast<CardDeckCard>(&card); deck && !deck->CardDefinition().Cards.empty()) {
      const SceneObject* badge = view.GetChildView<View::CardDeckView>()->Object().Find("cardCountIndicator");
      const int left = deck->CardDefinition().RemainingCardsCount(),
                shown = badge->ActiveSelf() ? std::stoi(badge->AllBelow<Label>().at(0)->Text()) : 0;
      if (shown != left) return fmt::format("says that {} cards are left, not {}", shown, left);
    }
    if (isOpen && !Is<SwappingValueCard>(card)) {  // those show both of their values
      const std::string difference = CompareValue(card, view);
      if (!difference.empty()) return difference;
    }
    // Tied cards have rules of their own.
    if (!Is<ValueCard>(card) && card.IsFrontSideAlways &&
        view.IsPlayable() == Level().Board().IsCardUnplayable(card))
      return view.IsPlayable() ? "looks free" : "looks covered";
    if (object.Get<SortingGroup>()->Sorting().SortingLayer != "Default") return "lies on another layer";
    // A deck's cards count a layer more each time they are dealt anew.
    if (!view.HasChildView<View::SeedConstraintCardView>() && !Level().Board().GetCardDeckForCard(card) &&
        std::abs(object.LocalPosition().z - place.z) > 1e-4f)
      return fmt::format("lies at depth {} not {}", object.LocalPosition().z, place.z);
    return ComparePose(view, card.View.Rotation);
  }

  // What is seen of an object, as text. What idles may look different at any time.
  static void Describe(const SceneObject& object, const std::string& path, std::set<std::string>& parts) {
    if (!object.ActiveSelf() || object.LocalScale().x == 0 || object.Name().contains("Idle")) return;
    const auto* picture = object.Get<SpriteRenderer>();
    if (picture && picture->GetSprite() && picture->Enabled() && picture->Tint().A > 0.01f) {
      parts.insert(fmt::format("{} {}", path, picture->GetSprite()->Name));
    }
    const auto* words = object.Get<Label>();
    if (words && words->Tint().A > 0.01f) parts.insert(fmt::format("{} \"{}\"", path, words->Text()));
    for (std::size_t i = 0; i < object.ChildCount(); ++i) {
      Describe(object.Child(i), path + "/" + object.Child(i).Name(), parts);
    }
  }

  static std::string PartsOf(const CardView& card) {
    std::set<std::string> parts;
    for (const auto* part : card.ChildCardViews()) {
      if (!dynamic_cast<const View::CardDeckView*>(part))
        Describe(part->Object(), std::string(part->Class().Name), parts);
    }
    return fmt::format("{}\n", fmt::join(parts, "\n"));
  }

  // Cards that are made anew now look like those that went through everything.
  std::string CompareLooks() {
    const View::AssetProvider& assets = *level_.Board().GetAssetProvider();
    SceneObject& table = engine_.CreateObject("new cards");
    std::map<const CardView*, const CardView*> fresh;
    for (const Card* card : Level().Board().Cards()) {
      const CardView& old = *level_.Board().GetCard(card->Id);
      auto* view = assets.CardBlueprint()->Instantiate(&table).Get<CardView>();
      view->Init(&screen_, card->Id, card->IsFrontSideAlways, card->DistributedGold, card->DistributedShard);
      view->InitPositionAndRotation(glm::vec3(0), {0, 0, card->View.Rotation});
      assets.SetCardData(*view, *card, false);
      old.ShowsBack() ? view->ShowCardAddedOnPlace() : view->AppearOpen();
      if (auto* flower = view->GetChildViewOrDefault<View::SeedConstraintCardView>()) flower->RevertCut();
      fresh[&old] = view;
    }
    Wait(1.5);
    std::string difference;
    for (const auto& [old, view] : fresh) {
      const std::string shown = PartsOf(*old), wanted = PartsOf(*view);
      if (shown != wanted) difference = fmt::format("card {} shows\n{}not\n{}", old->CardId(), shown, wanted);
    }
    table.Destroy();
    return difference;
  }

  std::shared_ptr<GameDefinition> definition_;
};

}  // namespace Quorvel::Testing
