#include "presentation/assets/RuntimeMaterials.h"

#include "base/Log.h"
#include "core/services/DeveloperTools.h"

namespace Quorvel {

RECORD(MaterialReference, name, material)
RECORD(RuntimeMaterialReference, renderer, name)
RECORD(RuntimeMaterialsReference, renderer, names)
COMPONENT(AddressableRuntimeFixer, Component, FIELDS(runtimeMaterialsReferences_, runtimeMaterialReferences_))

DATA_ASSET(StreamingAssetMaterialsHolder, FIELDS(materialReferences_))

const Material* StreamingAssetMaterialsHolder::GetMaterial(std::string_view name) const {
  const auto found = std::ranges::find(materialReferences_, name, &MaterialReference::name);
  return found == materialReferences_.end() ? nullptr : found->material.get();
}

void AddressableRuntimeFixer::Fix(const StreamingAssetMaterialsHolder* holder) {
  if (!holder) return;
  if (Service<IDeveloperTools>::Get()) Log::Message("Fixing Addressable: {}", Object().Name());
  const auto apply = [&](const Handle<Renderer>& renderer, const std::string& name) {
    const Material* material = holder->GetMaterial(name);
    if (renderer && material) renderer->OwnMaterial()->CopyFrom(*material);
  };
  for (const RuntimeMaterialsReference& reference : runtimeMaterialsReferences_) {
    for (const std::string& name : reference.names) apply(reference.renderer, name);
  }
  for (const RuntimeMaterialReference& reference : runtimeMaterialReferences_) {
    apply(reference.renderer, reference.name);
  }
}

}  // namespace Quorvel
