#pragma once

#include "base/Routine.h"
#include "commands/pool/PoolableEngineBehaviour.h"
#include "core/Assert.h"
#include "engine/template/Template.h"

namespace Quorvel {

// Keeps sleeping copies of templates, so that popups need not be made while the game runs. Copies are filed
// under the name of their template; who takes one gives it back once. Nothing is ever destroyed here.
class ObjectPool : public Component {
  COMPONENT_BODY(ObjectPool)
 public:
  struct ObjectPoolData {
    TemplateRef objectTemplate;
    int preloadAmount = 0;
    PoolableEventGroupTags groupTag = PoolableEventGroupTags::ObjectPool;
  };
  using PoolObjectList = std::vector<Handle<PoolableEngineBehaviour>>;  // the first is handed out first

  // Made from the template "Core/ObjectPool" at first use, and kept across scenes.
  static ObjectPool& Instance();

  // Below the parent, where it was in the world. A copy is made when none is left. None for no template.
  PoolableEngineBehaviour* GetPoolObject(const TemplateRef& objectTemplate, SceneObject* parent,
                                         const glm::vec3& localScale, bool activate);
  PoolableEngineBehaviour* GetPoolObject(const TemplateRef& objectTemplate, SceneObject* parent,
                                         bool activate) {
    return GetPoolObject(objectTemplate, parent, glm::vec3(1), activate);
  }
  // From the first listed template of exactly that class, or else the one that bears the class's name,
  // wherever it lies. None when there is neither.
  template <std::derived_from<PoolableEngineBehaviour> T>
  T* GetPoolObject(SceneObject* parent, bool activate) {
    return static_cast<T*>(GetPoolObject(T::StaticClass(), parent, activate));
  }
  PoolableEngineBehaviour* GetPoolObject(const ClassInfo& type, SceneObject* parent, bool activate);
  template <std::derived_from<PoolableEngineBehaviour> T>
  T* GetPoolObject(const TemplateRef& objectTemplate, SceneObject* parent, const glm::vec3& localScale,
                   bool activate) {
    PoolableEngineBehaviour* object = GetPoolObject(objectTemplate, parent, localScale, activate);
    T* wanted = dynamic_cast<T*>(object);
    Assert::IsNotNull(wanted, T::StaticClass().Name);
    if (object && !wanted) ReturnPoolObject(object);
    return wanted;
  }
  template <std::derived_from<PoolableEngineBehaviour> T>
  T* GetPoolObject(const TemplateRef& objectTemplate, SceneObject* parent, bool activate) {
    return GetPoolObject<T>(objectTemplate, parent, glm::vec3(1), activate);
  }
  // ObjectPool when no template of exactly that class is listed.
  template <std::derived_from<PoolableEngineBehaviour> T>
  PoolableEventGroupTags TagFor() const {
    const ObjectPoolData* data = FindData(T::StaticClass());
    return data ? data->groupTag : PoolableEventGroupTags::ObjectPool;
  }

  // Puts it to sleep and restores it. A second return is refused: two owners would share the object. So is
  // one that was destroyed in this frame.
  void ReturnPoolObject(Handle<PoolableEngineBehaviour> object);

  // The available copies of a template or of what was made from it.
  PoolObjectList& GetPoolObjectList(std::string_view name);
  void AddObjectToPool(const TemplateRef& objectTemplate);

  // Fills the pool with one copy a frame and tells the progress, from 0 to 1, after each. The pool's own
  // start makes all copies at once, unless this runs by then.
  Routine PrewarmPool(std::function<void(float)> progress = {});

 protected:
  void OnStart() override;

 private:
  const ObjectPoolData* FindData(const ClassInfo& type) const;

  std::vector<ObjectPoolData> objectPoolData_;
  std::weak_ptr<bool> prewarming_;  // lives as long as the routine that fills the pool
  std::map<std::string, PoolObjectList, std::less<>> pooledObjects_;
};

}  // namespace Quorvel
