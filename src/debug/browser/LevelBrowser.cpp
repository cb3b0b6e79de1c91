/*
 * Lists the game's levels in rows, sorted by a column, filtered by card type and gathered into
 * groups of like boards. OnWake subscribes to the controls; OnFrame waits until the levels are
 * converted, then has ReadLevels load them once per opening and compare each board with those
 * before it. Group assigns groups from these percentages, ShowLevels filters, sorts and fills the
 * rows, and FitCells gives the cells their headers' widths. A new threshold needs Group before
 * ShowLevels, while a new filter or sort order needs only ShowLevels.
 */
#include "debug/browser/LevelBrowser.h"

#include <ranges>

#include "base/Text.h"
#include "debug/DebugLevelPanel.h"
#include "debug/DebugMenu.h"
#include "engine/input/InputSystem.h"
#include "framework/DataFramework.h"
#include "presentation/levels/DynamicContentManager.h"
#include "ui/widgets/RowList.h"

namespace Quorvel::Solitaire::LevelManager {

COMPONENT(LevelBrowser, Component, FIELDS(title_, headers_, filters_, list_), METHODS(CloseBrowser))

namespace {

using CardType = LevelDetails::CardType;
using Places = std::vector<std::pair<long, long>>;

// Text fills the cell and is also the sort key, so a change of format can change the order too.
struct Column {
  std::string_view Name;
  float Width;
  std::string (*Text)(const LevelDetails&);
};
// As the headers, and the cells of a row.
constexpr std::array columns{
    Column{"No.", 130, [](const LevelDetails& level) { return fmt::format("{}", level.levelID + 1); }},
    Column{"Name", 320, [](const LevelDetails& level) { return level.levelName; }},
    Column{"Cards", 168, [](const LevelDetails& level) { return fmt::format("{}", level.totalCards); }},
    Column{"Date", 220, [](const LevelDetails& level) { return level.levelDate; }},
    Column{"Like", 300,
           [](const LevelDetails& level) {
             // A level has percentages only for those read before it, so one that begins a group
             // normally finds none and leaves the cell empty.
             const int* match = level.matchingPercentage->Find(level.levelGroup);
             return match ? fmt::format("{} {} %", level.levelGroup, *match) : std::string();
           }},
};

// Where the cards lie, to a quarter of their width.
Places PlacesOf(const GameDefinition& level) {
  // Rounding makes small offsets equal: positions 1.02 and 1.1 both become 4. The pairs are sorted
  // because the intersection in Likeness requires it.
  Places places;
  for (const auto& card : level.Board->Cards)
    places.emplace_back(std::lround(card->View.PosX * 4), std::lround(card->View.PosY * 4));
  std::ranges::sort(places);
  return places;
}

// The percentage of cards that lie at the same places.
int Likeness(const Places& a, const Places& b) {
  Places both;
  std::ranges::set_intersection(a, b, std::back_inserter(both));
  // Twice the shared places over the places of both boards: 20 shared by two boards of 25 give
  // 4000 / 50 = 80. Fractions are cut off, and two empty boards give 0 instead of a division by
  // zero.
  return static_cast<int>(200 * both.size() / std::max<std::size_t>(a.size() + b.size(), 1));
}

RuntimeLevelsFile& Levels() { return DataFramework::Instance()->DynamicContentManager().Levels(); }

}  // namespace

void LevelBrowser::OnWake() {
  auto column = columns.begin();
  // Headers take their columns by position, so the scene must not hold more headers than there are
  // columns.
  for (Header* header : headers_->AllBelow<Header>(true)) {
    header->Setup(std::string(column->Name), column->Width);
    listeners_.push_back(header->Resize.Subscribe([this](float) { FitCells(); }));
    ++column;
  }
  listeners_.push_back(Header::PointerClick.Subscribe([this](const std::string& name, bool isAscending) {
    const auto column = std::ranges::find(columns, name, &Column::Name);
    if (column == columns.end()) return;
    sortedBy_ = static_cast<std::size_t>(column - columns.begin());
    isAscending_ = isAscending;
    ShowLevels();
  }));
  listeners_.push_back(
      ToggleButton::ToggleSelectDelegate.Subscribe([this](CardType type, bool isOn) { Filter(type, isOn); }));
  listeners_.push_back(GroupLevelsSlider::SliderChangeDelegate.Subscribe([this](int value) {
    Group(value);
    ShowLevels();
  }));
}

void LevelBrowser::OnEnabled() {
  constexpr int aboveTheMenu = 1'000'001;
  backKey_ = GetEngine().System<InputSystem>().ListenToBack(aboveTheMenu, [this] {
    CloseBrowser();
    return true;
  });
  hasRead_ = false;  // others may have come
}

// The first start still unpacks them.
void LevelBrowser::OnFrame() {
  if (!hasRead_ && !Levels().IsConverting()) ReadLevels();
}

void LevelBrowser::ReadLevels() {
  hasRead_ = true;
  levels_.clear();
  std::vector<Places> places;
  for (int index = 0; index < Levels().Count(); ++index) {
    const auto definition = Levels().GetLevel(index);
    // A skipped level adds to neither list, so places[i] stays the board of levels_[i]. Its index
    // is still used up, which keeps levelID the number by which the level is played.
    if (!definition) continue;
    places.push_back(PlacesOf(*definition));
    OrderedMap<std::string, int> matching;
    for (std::size_t other = 0; other < levels_.size(); ++other)
      matching[levels_[other].levelName] = Likeness(places[other], places.back());
    levels_.emplace_back(RuntimeLevelsFile::PathForLvl(definition->Name), *definition, index, "", "",
                         std::move(matching));
  }
  Group(alike_);
  ShowLevels();
}

void LevelBrowser::Filter(CardType type, bool isOn) {
  // All drops every chosen type, whatever isOn says. The loop below then shows it as on exactly
  // when nothing is wanted.
  if (type == CardType::All) {
    wanted_.clear();
  } else if (isOn) {
    wanted_.insert(type);
  } else {
    wanted_.erase(type);
  }
  for (ToggleButton* button : filters_->AllBelow<ToggleButton>()) {
    const bool isAll = button->Type() == CardType::All;
    button->Object().Get<UiToggle>()->SetOnQuietly(isAll ? wanted_.empty()
                                                         : wanted_.contains(button->Type()));
  }
  ShowLevels();
}

// Each belongs to the first level whose board is so much like its own, or begins a group.
void LevelBrowser::Group(int alike) {
  alike_ = alike;
  std::set<std::string> firsts;
  for (LevelDetails& level : levels_) {
    // Only the first of a group is matched, so likeness doesn't chain. At 80, let B be 90 like A,
    // and C 85 like B but 70 like A: B joins A, while C begins a group of its own.
    const auto first = std::ranges::find_if(*level.matchingPercentage, [&](const auto& match) {
      return match.second >= alike && firsts.contains(match.first);
    });
    level.levelGroup = first == level.matchingPercentage->end() ? level.levelName : first->first;
    if (level.levelGroup == level.levelName) firsts.insert(level.levelName);
  }
}

void LevelBrowser::ShowLevels() {
  std::vector<const LevelDetails*> sorted;
  for (const LevelDetails& level : levels_) {
    // Find is dereferenced without a test: LevelDetails stores a count for each type except All,
    // and Filter never puts All into wanted_.
    if (std::ranges::all_of(wanted_, [&](CardType type) { return *level.cardTypeDetails.Find(type) > 0; }))
      sorted.push_back(&level);
  }
  const auto value = [this](const LevelDetails* level) {
    const std::string text = columns[sortedBy_].Text(*level);
    // The number is compared first, so 9 comes before 10. Text that is no number counts as 0 and
    // is ordered as text.
    return std::pair(ToNumber<int>(text).value_or(0), text);
  };
  std::ranges::stable_sort(sorted, [&](const LevelDetails* a, const LevelDetails* b) {
    return isAscending_ ? value(a) < value(b) : value(b) < value(a);
  });
  OrderedMap<std::string, std::vector<const LevelDetails*>> groups;
  for (const LevelDetails* level : sorted) groups[level->levelGroup].push_back(level);
  const auto together = groups | std::views::values | std::views::join;

  title_->SetText(fmt::format("{} of {} levels", sorted.size(), levels_.size()));
  int index = 0;
  list_->Show(together, [&](const LevelDetails* level, SceneObject& row) {
    auto& entry = *row.Get<PoolableScrollViewEntry>();
    entry.Index = index++;
    // The groups are filled after sorting, so the front is the first row shown and not necessarily
    // the level that began the group.
    const bool isFirst = level == groups[level->levelGroup].front();
    entry.Image().SetTint(Color::From(isFirst ? "pond" : "deep").value());
    auto column = columns.begin();
    for (Label* cell : row.Find("cells")->AllBelow<Label>()) cell->SetText((column++)->Text(*level));
    row.Find("content")->Get<Label>()->SetText(level->levelContent.value_or(""));
    auto& taps = row.Get<UiButton>()->Clicked;
    // A row filled before would otherwise play its former level too. The number is captured
    // instead of the pointer, because ReadLevels clears levels_.
    taps.Clear();
    taps.SubscribeForever([this, number = level->levelID + 1] { Play(number); });
  });
  FitCells();
}

void LevelBrowser::FitCells() {
  const auto headers = headers_->AllBelow<Header>();
  for (std::size_t i = 0; i < list_->Count(); ++i) {
    std::size_t column = 0;
    for (Label* cell : (*list_)[i].Find("cells")->AllBelow<Label>())
      UiRect::Of(cell->Object())->SetSize(0, headers[column++]->Width());
  }
}

void LevelBrowser::Play(int levelNumber) {
  if (auto* panel = GetEngine().FindFirst<DebugLevelPanel>(true)) panel->StartLevel(levelNumber);
  DebugMenu::CloseAbove(*this);
}

}  // namespace Quorvel::Solitaire::LevelManager
