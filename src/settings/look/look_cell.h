#pragma once
#include "engine/ui/button.h"
#include "items/avatar_model.h"
#include "ui/view.h"

// A portrait, a frame or a badge in the list.
struct LookCellParam : UIViewParam {
  LookCellParam(AvatarModel::Kind kind, const Avatar& row, engine::Callback<void(int32_t)> onClick)
      : kind(kind), row(row), onClick(std::move(onClick)) {}
  AvatarModel::Kind kind;
  Avatar row;
  engine::Callback<void(int32_t)> onClick;
};
class LookCell : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  void Refresh(int32_t selectedId);
  int32_t Id() const { return param_->row.Item_id; }
  std::string LockText() const;

 private:
  void OnClick();
  std::shared_ptr<LookCellParam> param_;
  Bound<engine::Button> button_{this, "", &LookCell::OnClick};
  Bound<engine::Node> picture_{this, "Picture"};
  Bound<engine::Node> choose_{this, "Choose"};
  Bound<engine::Node> tick_{this, "Tick"};
  Bound<engine::Node> lock_{this, "Lock"};
  Bound<engine::Node> redPoint_{this, "RedPoint"};
};
