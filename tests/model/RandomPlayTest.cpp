#include "base/Files.h"
#include "model/definitions/ValidationLevelsFile.h"
#include "tests/model/RandomPlay.h"

using namespace Quorvel;
using namespace Quorvel::Testing;

TEST(RandomPlay, UndoBringsEveryStepBack) {
  Complaints complaints;
  std::map<ResultKind, int> seen;
  for (std::uint64_t seed = 1; seed <= 400; ++seed) {
    const std::string difference = RandomPlay(seed).Run(seen);
    ASSERT_EQ(difference, "") << "seed " << seed;
  }
  // Boards this crowded can use up all red cards of the deck.
  std::erase_if(complaints.Lines,
                [](const auto& line) { return line.starts_with("no card is left with number none"); });
  for (const auto kind : {ResultKind::Bomb,
                          ResultKind::MagicDie,
                          ResultKind::StockModifier,
                          ResultKind::ClearCards,
                          ResultKind::Wind,
                          ResultKind::Seeds,
                          ResultKind::FlowerVase,
                          ResultKind::Gold,
                          ResultKind::DefreezeGroup,
                          ResultKind::CoupleCard,
                          ResultKind::Defreeze,
                          ResultKind::UpdateLockAndKey,
                          ResultKind::UpdateConstraintCard,
                          ResultKind::PlayConnectionChain,
                          ResultKind::CardDeckComplete,
                          ResultKind::MoveCard,
                          ResultKind::RemoveCard,
                          ResultKind::LevelEndgame,
                          ResultKind::ReverseBomb,
                          ResultKind::ReverseMagicDie,
                          ResultKind::ReverseStockModifier,
                          ResultKind::ReverseClearCards,
                          ResultKind::ReverseWind,
                          ResultKind::ReverseSeeds,
                          ResultKind::ReverseFlowerVase,
                          ResultKind::ReverseGold,
                          ResultKind::ReverseDefreezeGroup,
                          ResultKind::ReverseCoupleCard,
                          ResultKind::ReverseDefreeze,
                          ResultKind::ReverseUpdateLockAndKey,
                          ResultKind::ReverseUpdateConstraintCard,
                          ResultKind::ReverseConnectionChain,
                          ResultKind::ReverseCardDeckComplete,
                          ResultKind::ReverseMoveCard,
                          ResultKind::ReverseRemoveCard,
                          ResultKind::ReverseRewardCombo})
    EXPECT_GT(seen[kind], 0) << NameOf(kind);
}

TEST(RandomPlay, UndoBringsEveryStepOfEveryLevelBack) {
  const Complaints complaints;
  const auto text = Files::Read(LEVELS_FILE);
  ASSERT_TRUE(text);
  const auto levels = ValidationLevelsFile::Open(*text);
  ASSERT_TRUE(levels) << levels.error();
  std::map<ResultKind, int> seen;
  for (int position = 0; position < levels->Count(); ++position) {
    const auto level = levels->GetLevel(position);
    ASSERT_TRUE(level) << level.error();
    for (std::uint64_t seed = 1; seed <= 4; ++seed) {
      const std::string difference = RandomPlay(seed, level->get()).Run(seen);
      ASSERT_EQ(difference, "") << (*level)->Name << ", seed " << seed;
    }
  }
  EXPECT_GT(seen[ResultKind::ReverseMatchCard], 0);
}

// Documents can come from a download: a damaged one is refused, or can be played to its end.
TEST(RandomPlay, DamagedLevelsAreRefusedOrPlayable) {
  Complaints complaints;
  const Json values[] = {Json(),     Json(-1),         Json(0),           Json(3),
                         Json(500),  Json(2147483647), Json(1e300),       Json("x"),
                         Json(true), Json::MakeList(), Json::MakeObject()};
  int refused = 0, played = 0;
  std::string refusal;
  for (std::uint64_t seed = 1; seed <= 3000; ++seed) {
    Random random(seed);
    Extension::SeedRandom(seed);
    GameDefinition definition;
    definition.Name = "pond";
    definition.Board = RandomBoard(random).Make(random.Next(2) == 0);
    Json document = ToJson(definition, SolitaireJsonSettings::Setting());
    const auto undamaged = ReadLevel(document.Write());
    ASSERT_TRUE(undamaged) << undamaged.error() << " (a card that CardDefinitions.cpp doesn't enter is one)";
    for (int damage = random.Next(3); damage >= 0; --damage) {
      Json* const board = document.Find("Board");
      Json* at = board;
      while (at->Size() > 0 && (at == board || random.Next(4) > 0)) {
        const int place = random.Next(static_cast<int>(at->Size()));
        at = at->IsList() ? &at->Items()[place] : &at->Members()[place].Value;
      }
      // Mostly of the right kind: others are refused at once.
      *at = at->IsInt() && random.Next(4) > 0 ? Json(random.Next(-1, 12))
                                              : values[random.Next(std::size(values))];
    }
    const auto level = ReadLevel(document.Write());
    if (!level) {
      EXPECT_NE(level.error().find("pond"), std::string::npos) << level.error();
      ++refused;
      refusal = level.error();
      continue;
    }
    ++played;
    TestGame test((*level)->Board);
    Game& game = test.Start();
    for (int action = 0; action < 60 && game.State() != GameState::Won; ++action) {
      const auto& cards = random.Next(3) > 0 ? game.Board().Cards() : game.Stock().Cards();
      if (!cards.empty()) game.HandleCard(Extension::RandomElement(cards, random)->Id);
      if (random.Next(5) == 0 && game.CanShowUndo()) game.Undo();
      if (random.Next(9) == 0) game.AddWildcard();
    }
  }
  EXPECT_GT(refused, 500);
  EXPECT_GT(played, 300) << refusal;
  complaints.Take();  // a level can be read that no one would have drawn
}
