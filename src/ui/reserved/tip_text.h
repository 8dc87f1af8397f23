#pragma once
#include <deque>
#include <string>
#include "engine/motion/animator.h"
#include "engine/object/task.h"
#include "engine/ui/label.h"

// Shows tips one after the other, each for its own time. At most three wait; a further one replaces the oldest.
class TipTextNoticeController : public engine::Component {
 public:
  static void Show(std::string showText, float timeOut);  // seconds of game time
  static void Clear();                                    // drops the waiting tips; the visible one stays for its time

  void OnCreated() override;

 private:
  struct TipTextNoticeData {
    std::string showText;
    float timeOut;
  };
  engine::Task<> ShowAll();
  static inline engine::Ref<TipTextNoticeController> controller_;
  static inline std::deque<TipTextNoticeData> showTextList_;
  engine::Ref<engine::Animator> animator_;
  bool showing_ = false;
};
