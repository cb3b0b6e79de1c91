#include "commands/pool/ObjectPool.h"

#include "base/Contains.h"
#include "core/services/InitializationReports.h"

namespace Quorvel {

ENUM(PoolableEventGroupTags, ObjectPool, PlayApartTogether, ClubChest, WinStreakJuggling, WinStreakFlyHigh,
     PiggyBank, CollectablesStart, ComebackDaily, CrownRun, Clubs, GoldenGarden, Missions, Collectables,
     ChestReward, JoinClub, SyncPopup)
RECORD(ObjectPool::ObjectPoolData, objectTemplate, preloadAmount, groupTag)
COMPONENT(PoolableEngineBehaviour, Component)
COMPONENT(ObjectPool, Component, FIELDS(objectPoolData_))

namespace {

constexpr std::string_view CloneEnding = "(Clone)";

std::string_view KeyOf(std::string_view name) {
  if (name.ends_with(CloneEnding)) name.remove_suffix(CloneEnding.size());
  return name;
}

Handle<ObjectPool> instance;

}  // namespace

ObjectPool& ObjectPool::Instance() {
  if (instance) return *instance;
  FireStateChanged("ObjectPool", InitializationState::Instantiating);
  Engine& engine = Engine::Current();
  SceneObject* made = Instantiate("Core/ObjectPool");
  if (!made) made = &engine.CreateObject("ObjectPool");
  made->SetName("ObjectPool");
  engine.KeepAcrossScenes(*made);
  instance = made->GetOrAdd<ObjectPool>();
  FireStateChanged("ObjectPool", InitializationState::Instantiated);
  return *instance;
}

PoolableEngineBehaviour* ObjectPool::GetPoolObject(const TemplateRef& objectTemplate, SceneObject* parent,
                                                   const glm::vec3& localScale, bool activate) {
  Assert::IsNotNull(objectTemplate, "objectTemplate != null");
  Assert::IsNotNull(parent, "parent != null");
  if (!objectTemplate) return nullptr;
  PoolObjectList& available = GetPoolObjectList(objectTemplate->Root().Name);
  // Somebody else may have destroyed some.
  std::erase_if(available, [](const auto& copy) { return !copy || copy->Object().IsDestroyed(); });
  if (available.empty()) AddObjectToPool(objectTemplate);
  if (available.empty()) return nullptr;
  PoolableEngineBehaviour& object = *available.front();
  available.erase(available.begin());
  object.Object().SetParent(parent);
  object.Object().SetLocalScale(localScale);
  object.Object().SetActive(activate);
  return &object;
}

PoolableEngineBehaviour* ObjectPool::GetPoolObject(const ClassInfo& type, SceneObject* parent,
                                                   bool activate) {
  const ObjectPoolData* data = FindData(type);
  TemplateSystem& templates = GetEngine().System<TemplateSystem>();
  const TemplateRef found = data ? data->objectTemplate : templates.Load(templates.PathOf(type.Name));
  PoolableEngineBehaviour* object = found ? GetPoolObject(found, parent, activate) : nullptr;
  const bool fits = object && object->Class().IsA(*type.Type);
  Assert::IsTrue(fits, [&] { return "the pool has no " + std::string(type.Name); });
  if (object && !fits) ReturnPoolObject(object);
  return fits ? object : nullptr;
}

void ObjectPool::ReturnPoolObject(Handle<PoolableEngineBehaviour> object) {
  Assert::IsNotNull(object, "object != null");
  if (!object || object->Object().IsDestroyed()) return;
  object->Object().SetActive(false);  // what it does then may include giving itself back
  PoolObjectList& available = GetPoolObjectList(object->Object().Name());
  const bool isOut = !Contains(available, object);
  Assert::IsTrue(isOut, [&] { return object->Object().Name() + " was given back twice"; });
  if (!isOut) return;
  object->Object().SetParent(&Object());
  Guarded(object->Class().Name, [&] { object->Restore(); });
  available.push_back(object);
}

ObjectPool::PoolObjectList& ObjectPool::GetPoolObjectList(std::string_view name) {
  return pooledObjects_[std::string(KeyOf(name))];
}

void ObjectPool::AddObjectToPool(const TemplateRef& objectTemplate) {
  Assert::IsNotNull(objectTemplate, "objectTemplate != null");
  if (!objectTemplate) return;
  SceneObject& copy = objectTemplate->Instantiate(&Object(), true);
  auto* poolable = copy.Get<PoolableEngineBehaviour>();
  Assert::IsNotNull(poolable, [&] { return objectTemplate->Path() + " cannot be pooled"; });
  if (poolable) {
    GetPoolObjectList(objectTemplate->Root().Name).emplace_back(poolable);
  } else {
    copy.Destroy();
  }
}

Routine ObjectPool::PrewarmPool(std::function<void(float)> progress) {
  const auto tell = [&](float value) {
    if (progress) progress(value);
  };
  FireStateChanged("ObjectPool", InitializationState::Prewarming);
  if (prewarming_.expired()) {
    const auto running = std::make_shared<bool>(true);
    prewarming_ = running;
    const Handle<ObjectPool> self(this);  // the routine belongs to somebody else
    int total = 0, made = 0;
    for (const ObjectPoolData& data : objectPoolData_) total += data.preloadAmount + 1;
    for (const ObjectPoolData& data : objectPoolData_) {
      for (int i = 0; i <= data.preloadAmount; ++i) {
        AddObjectToPool(data.objectTemplate);
        tell(static_cast<float>(++made) / static_cast<float>(total));
        co_yield nullptr;
        if (!self) co_return;
      }
    }
  }
  FireStateChanged("ObjectPool", InitializationState::Prewarmed);
  tell(1);
  co_yield nullptr;
}

void ObjectPool::OnStart() {
  FireStateChanged("ObjectPool", InitializationState::Starting);
  std::set<std::string_view> names;
  for (const ObjectPoolData& data : objectPoolData_) {
    Assert::IsNotNull(data.objectTemplate, "objectTemplate != null");
    if (!data.objectTemplate) continue;
    Assert::IsTrue(names.insert(data.objectTemplate->Root().Name).second,
                   [&] { return data.objectTemplate->Path() + " shares its name with another one"; });
  }
  if (prewarming_.expired()) {
    for (const ObjectPoolData& data : objectPoolData_) {
      for (int i = 0; i < data.preloadAmount; ++i) AddObjectToPool(data.objectTemplate);
    }
  }
  FireStateChanged("ObjectPool", InitializationState::Started);
}

const ObjectPool::ObjectPoolData* ObjectPool::FindData(const ClassInfo& type) const {
  const auto isOfType = [&](const ObjectPoolData& data) {
    return data.objectTemplate &&
           std::ranges::any_of(data.objectTemplate->Root().Components,
                               [&](const TemplateComponent& component) { return component.Type == &type; });
  };
  const auto found = std::ranges::find_if(objectPoolData_, isOfType);
  return found == objectPoolData_.end() ? nullptr : &*found;
}

}  // namespace Quorvel
