#include <gtest/gtest.h>

#include "base/Log.h"
#include "commands/more/OneFrameData.h"
#include "commands/pool/ObjectPool.h"
#include "core/services/InitializationReports.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/TemplateFolder.h"

using namespace Quorvel;

namespace {

class PooledPopup : public PoolableEngineBehaviour {
  COMPONENT_BODY(PooledPopup)
 public:
  void Restore() override {
    if (++Restored > 1) throw std::runtime_error("cannot be restored");
  }
  int Restored = 0;

 protected:
  void OnDisabled() override {
    if (Object().Parent() && Object().Parent()->Name() == "screen")
      ObjectPool::Instance().ReturnPoolObject(this);
  }
};
class PooledHint : public PoolableEngineBehaviour {
  COMPONENT_BODY(PooledHint)
 public:
  void Restore() override {}
};
COMPONENT(PooledPopup, PoolableEngineBehaviour)
COMPONENT(PooledHint, PoolableEngineBehaviour)

struct Reports : IInitializationReports {
  void FireStateChanged(std::string_view, InitializationState state,
                        const OrderedMap<std::string, std::string>&) override {
    States.push_back(state);
  }
  std::vector<InitializationState> States;
  Service<IInitializationReports> Provided{*this};
};

class ObjectPoolTest : public testing::Test {
 protected:
  ObjectPoolTest() {
    assets_.Write("templates/Popup", R"({ "class": "PooledPopup" })");
    assets_.Write("templates/Hint", R"({ "class": "PooledHint" })");
    assets_.Write("templates/Core/ObjectPool", R"({ "class": "ObjectPool", "set": { "objectPoolData": [
        { "objectTemplate": "Popup", "preloadAmount": 2, "groupTag": "Clubs" },
        { "objectTemplate": "Hint" } ] } })");
  }

  Reports reports_;
  TemplateFolder assets_;
  Engine& engine_ = assets_.World;
};

}  // namespace

TEST_F(ObjectPoolTest, FillsWithOneCopyAFrameAndNotAgainWhenItStarts) {
  using enum InitializationState;
  std::vector<float> progress;
  ObjectPool& pool = ObjectPool::Instance();
  Component& loading = engine_.CreateObject("loading").Add<PooledHint>();
  loading.StartRoutine(pool.PrewarmPool([&](float value) { progress.push_back(value); }));
  for (int i = 0; i < 6; ++i) engine_.Step(0.016);
  EXPECT_EQ(progress, (std::vector<float>{0.25f, 0.5f, 0.75f, 1, 1}));
  EXPECT_EQ(pool.GetPoolObjectList("Popup").size(), 3u);
  EXPECT_EQ(pool.GetPoolObjectList("Hint(Clone)").size(), 1u);
  EXPECT_EQ(reports_.States,
            (std::vector{Instantiating, Instantiated, Prewarming, Starting, Started, Prewarmed}));
  EXPECT_EQ(&ObjectPool::Instance(), &pool);
}

TEST_F(ObjectPoolTest, IsFullAtOnceWhenNothingHasPreparedIt) {
  ObjectPool& pool = ObjectPool::Instance();
  engine_.Step(0.016);
  EXPECT_EQ(pool.GetPoolObjectList("Popup").size(), 2u);
}

TEST_F(ObjectPoolTest, MayGoWhileItIsBeingFilled) {
  Component& loading = engine_.CreateObject("loading").Add<PooledHint>();
  loading.StartRoutine(ObjectPool::Instance().PrewarmPool());
  ObjectPool::Instance().Object().Destroy();
  for (int i = 0; i < 3; ++i) engine_.Step(0.016);
  EXPECT_EQ(ObjectPool::Instance().GetPoolObjectList("Popup").size(), 0u) << "a new pool";
}

// The popup gives itself back as soon as it is hidden, and fails to restore itself the second time.
TEST_F(ObjectPoolTest, HandsOutWhatCameBackAndTakesItBackOnlyOnce) {
  ObjectPool& pool = ObjectPool::Instance();
  EXPECT_EQ(pool.TagFor<PooledPopup>(), PoolableEventGroupTags::Clubs);
  SceneObject& screen = engine_.CreateObject("screen");
  auto* popup = pool.GetPoolObject<PooledPopup>(&screen, true);
  ASSERT_TRUE(popup);
  EXPECT_TRUE(popup->Object().IsActive());
  EXPECT_EQ(popup->Object().Parent(), &screen);

  Complaints heard;
  pool.ReturnPoolObject(popup);
  EXPECT_FALSE(popup->Object().ActiveSelf());
  EXPECT_EQ(popup->Restored, 1);
  pool.ReturnPoolObject(popup);
  EXPECT_EQ(pool.GetPoolObject<PooledPopup>(&screen, true), popup);
  EXPECT_NE(pool.GetPoolObject<PooledPopup>(&screen, false), popup) << "two owners would share it";
  pool.ReturnPoolObject(popup);
  EXPECT_EQ(pool.GetPoolObject<PooledPopup>(&screen, false), popup) << "a popup that fails isn't lost";
  EXPECT_FALSE(
      pool.GetPoolObject<PooledHint>(engine_.System<TemplateSystem>().Load("Popup"), &screen, false));
  EXPECT_EQ(heard.TakeAll(),
            (std::vector<std::string>{"Popup was given back twice", "Popup was given back twice",
                                      "PooledPopup: cannot be restored", "Popup was given back twice",
                                      "PooledHint"}));
}

TEST_F(ObjectPoolTest, ComputesAnAnswerOnceAFrame) {
  int calls = 0;
  const auto ask = [&] { return OneFrameData::Get([&] { return ++calls; }, "answer"); };
  EXPECT_EQ(ask() + ask(), 2);
  engine_.Step(0.016);
  EXPECT_EQ(ask(), 2);
}
