#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "ui/map/VisualProgress.h"

namespace Quorvel {

// "3/20" over a bar, of which an empty one still shows a tenth. Full where nothing is wanted.
class AmountMeter : public Component {
  COMPONENT_BODY(AmountMeter)
 public:
  void Show(float value, int target);

 private:
  Handle<Label> text_;
  Handle<UiImage> fill_;
};

// The meter of a feature, as the end of a level shows it and as it counts up.
class MeterVisualProgress : public BaseVisualProgress {
  COMPONENT_BODY(MeterVisualProgress)
 public:
  void Refresh(int amount) override;
  void UpdateWith(int amount) override;

 protected:
  struct Amount {
    int Value = 0, Target = 0;
  };
  virtual Amount Now() const = 0;
  // The value that was shown before so much came.
  virtual int ShownBefore(const Amount& now, int amount) const { return Before(now.Value, amount); }

 private:
  Handle<AmountMeter> meter_;
};

}  // namespace Quorvel
