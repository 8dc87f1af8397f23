#include "ui/notices/fly_notice.h"

#include <algorithm>

#include "engine/motion/animator.h"
#include "engine/scene/template.h"
#include "engine/ui/label.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(FlyNoticeView);

void FlyNoticeView::Open(std::string msg) {
  auto views = UIViewSystem::Instance();
  auto view = views->Get<FlyNoticeView>();
  if (!view) view = views->Open<FlyNoticeView>();
  if (view) view->AddNotice(std::move(msg)).Detach();
}
ViewParam FlyNoticeView::Sample() {
  auto word = std::make_shared<Word>();
  word->msg = "&key.UI_NEEDUPDATE_Msg";
  return word;
}
void FlyNoticeView::OnViewOpen(ViewParam param) {
  item_->SetActive(false);
  if (auto word = std::dynamic_pointer_cast<Word>(param)) AddNotice(word->msg).Detach();
}
// Moves the messages that are still rising up, so that the new one can be read below them.
void FlyNoticeView::MakeRoom(Ref<Node> added) {
  auto word = [](const Ref<Node>& notice) { return notice->Find("Word"); };
  auto half = [&](const Ref<Node>& notice) { return RectOf(word(notice)).Size().y / 2; };
  std::vector<Ref<Node>> before;
  for (auto& notice : root_->Children())
    if (notice->ActiveSelf() && notice != added) before.push_back(notice);
  float up = 0;
  for (auto& notice : before)
    up = std::max(up, half(added) + half(notice) + 12 - notice->Position().y - word(notice)->Position().y);
  for (auto& notice : before) notice->SetPosition(notice->Position() + Vec3{0, up, 0});
}
Task<> FlyNoticeView::AddNotice(std::string msg) {
  auto notice = Copy(item_, root_);
  notice->SetActive(true);
  if (auto text = notice->FindDeep("UIAdd")) text->Get<Label>()->SetKey(msg);
  MakeRoom(notice);
  float length = 1;
  if (auto animator = notice->Get<Animator>()) {
    animator->Advance(0);
    if (auto* clip = animator->CurrentClip()) length = clip->length;
  }
  co_await Milliseconds(double(int(length * 1000)));
  Destroy(notice);
}
