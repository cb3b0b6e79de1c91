#include <gtest/gtest.h>

#include "commands/CommandBehaviour.h"
#include "engine/Engine.h"
#include "view/LevelViews.h"

namespace Quorvel::View {
namespace {

class LockHolder : public BaseView<Result::UndoResult> {
  COMPONENT_BODY(LockHolder)
 public:
  Routine Show(std::shared_ptr<const Result::UndoResult>) override { co_return; }
};
COMPONENT(LockHolder, ViewCore)

}  // namespace
}  // namespace Quorvel::View
