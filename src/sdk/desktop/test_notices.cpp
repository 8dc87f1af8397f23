#include "sdk/desktop/test_notices.h"

#include "core/debug_util.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "engine/platform/program.h"
#include "sdk/sdk.h"

using namespace engine;

void TestNotices::OnFrame(float) {
  int32_t seconds = 0;
  if (!ParseNumber(SDK::GetInstance().Word("notices"), seconds)) return;
  auto& device = Platform::Get();
  std::map<int32_t, int64_t> due;
  for (auto& notice : std::vector(device.PendingNotices())) {
    auto known = due_.find(notice.id);
    const int64_t at = known == due_.end() ? device.NowMs() + seconds * 1000 : known->second;
    if (device.NowMs() < at) {
      due.emplace(notice.id, at);
      continue;
    }
    device.CancelNotice(notice.id);
    if (!StartProgram({"notify-send", "--", notice.title, notice.text}))
      DebugUtil::Log("{0}: {1} (the package libnotify-bin would show it)", notice.title, notice.text);
  }
  due_ = std::move(due);
}
