#pragma once

#include "tutorial/MenuFTUEBehaviour.h"

namespace Quorvel {

// The missions of the day, with their meter.
class MissionsFTUE : public MenuFTUEBehaviour {
  COMPONENT_BODY(MissionsFTUE)
 protected:
  Routine ShowMissions();

 private:
  Tutorial::PopupData missions1_, missions2_, missions3_;
};

// Where the missions come later than the album.
class FTUE_ExplainMissions : public MissionsFTUE {
  COMPONENT_BODY(FTUE_ExplainMissions)
 public:
  bool IsRunnable() const override;
  bool CanStartAfter(LevelEndgame::EndgameState) const override { return false; }  // the inbox starts it
  Routine Run() override;
};

// The sticker album: a first pack, the album itself, the missions that bring more.
class FTUE_ExplainCollectables : public MissionsFTUE {
  COMPONENT_BODY(FTUE_ExplainCollectables)
 public:
  bool IsRunnable() const override;
  Routine Run() override;

 private:
  Routine ShowCollectablesShowcase();
  Routine OpenPack();
  Routine OpenAlbum();

  Tutorial::PopupData pack1_, pack2_, album1_, album2_, album3_, shop_;
};

// Spare stickers become free plays. The album starts it when there are some.
class FTUE_ExplainRecycle : public MenuFTUEBehaviour {
  COMPONENT_BODY(FTUE_ExplainRecycle)
 public:
  bool IsRunnable() const override;
  bool CanStartAfter(LevelEndgame::EndgameState) const override { return false; }
  Routine Run() override;

 private:
  Tutorial::PopupData recycle1_, recycle2_, recycle3_;
};

}  // namespace Quorvel
