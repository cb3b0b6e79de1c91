#pragma once

#include "debug/DebugMenuTab.h"
#include "debug/values/DebugValueRows.h"
#include "player/SegmentationSetting.h"

namespace Quorvel {

// Everything by which offers and events choose their players. Changes go the same way as in the game: they
// are saved and synced.
class DebugSegmentationsTab : public DebugMenuTab {
  COMPONENT_BODY(DebugSegmentationsTab)
 public:
  void Init(DebugMenu& debugMenu) override;
  void Refresh() override;
  void Reset();  // all of it

 private:
  using Segments = SegmentationSetting;
  using Row = DebugSingleSegmentationInfo;
  using Actions = Row::Actions;

  Row& Add(const char* name, const char* type, Actions actions);
  void AddNumber(const char* name, Setting<int> Segments::* value);
  void AddText(const char* name, Setting<std::string> Segments::* value);
  void AddTexts(const char* name, Segments::Texts Segments::* values);
  void AddList(const char* name, const char* type, DebugListSegmentationInfo::Actions actions,
               DebugListSegmentationInfo::Remove remove);
  void AddDays();
  void AddLevelsWon();
  void AddTiers();

  TemplateRef single_, list_, dictionary_;
  Handle<SceneObject> segmentationInfoParent_;
  std::vector<Row*> generatedStringInfo_;
  std::vector<DebugListSegmentationInfo*> generatedListsInfo_;
  std::vector<DebugDictionarySegmentationInfo*> generatedDictsInfo_;
};

}  // namespace Quorvel
