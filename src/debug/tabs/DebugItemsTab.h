#pragma once

#include "commands/extension/SceneObjectExtension.h"
#include "debug/DebugMenuTab.h"
#include "debug/tabs/BaseInfoItem.h"
#include "engine/template/Template.h"

namespace Quorvel {

// A page with a row for each thing that the configuration offers. The next configuration brings others, and
// with them new rows.
template <class Row, class Item>
class DebugItemsTab : public DebugMenuTab {
 public:
  using Items = std::vector<std::shared_ptr<const Item>>;

  void Refresh() override {
    if (items_ != Configured()) MakeRows();
    for (const Handle<Row>& row : rows_) row->Refresh();
  }

 protected:
  virtual const Items& Configured() const = 0;
  const std::vector<Handle<Row>>& Rows() const { return rows_; }

  TemplateRef infoTemplate_;
  Handle<SceneObject> infoParent_;

 private:
  void MakeRows() {
    Extension::DestroyAll(rows_);
    items_ = Configured();
    for (const std::shared_ptr<const Item>& item : items_) {
      rows_.emplace_back(infoTemplate_->Instantiate(infoParent_.Get()).template Get<Row>());
      rows_.back()->Object().SetName(item->id);  // scripts find it there
      rows_.back()->Init(item);
    }
  }

  Items items_;
  std::vector<Handle<Row>> rows_;
};

}  // namespace Quorvel
