#include "view/ChildCardView.h"

namespace Quorvel::View {

const ClassInfo& ChildCardView<void>::StaticClass() {
  static const ClassInfo& info =
      Types::Enter(DescribeComponent<ChildCardView<void>, Component>("ChildCardView"));
  return info;
}
[[maybe_unused]] static const ClassInfo& entry = ChildCardView<>::StaticClass();

}  // namespace Quorvel::View
