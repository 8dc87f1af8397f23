#include "ui/widgets/countdown.h"

#include "core/services/server_time_service.h"
#include "core/time/time_text.h"

using namespace engine;

GAME_COMPONENT(Countdown);

void Countdown::Until(int64_t endMs, Callback<void()> over) {
  end_ = endMs;
  over_ = std::move(over);
  shown_ = -1;
  OnFrame(0);
}
void Countdown::SayOver() {
  end_ = 0;
  if (auto label = node()->Find<Label>("Time")) label->SetKey(*over);
}
void Countdown::OnFrame(float delta) {
  if (!end_) return;
  const int64_t left = std::max<int64_t>(0, end_ - int64_t(ServerTime::Get().NowMs()));
  if (const int64_t second = (left + 999) / 1000; second != shown_) {
    shown_ = second;
    if (auto label = node()->Find<Label>("Time"))
      label->SetText(CommonUtils::FormatLongToTimeStr(second * 1000, *whole));
  }
  if (left > 0 || delta <= 0) return;
  end_ = 0;
  std::exchange(over_, nullptr)();
}
