#pragma once
#include <deque>
#include <string>
#include "core/manager.h"
#include "core/services/analytics_service.h"
#include "engine/object/task.h"
#include "sdk/event_sink.h"

// Collects the statistics events of the whole game, keeps them across restarts, and sends them to the game server in
// batches.
class BIManager : public Manager<BIManager>, public AnalyticsService {
 public:
  void InitImmediately() override;
  void OnFrame(float) override;
  void OnPause(bool paused) override;
  void OnFocus(bool focus) override;

  void SendGameEvent(BiUtil::GameEventType type, const std::vector<std::string>& data) override;
  void SendItemChangeEvent(BiUtil::Item item, int64_t change, int64_t now,
                           const BiUtil::ItemChangeReasonArgs& reason) override;
  void SendEvent(const google::protobuf::Message& payload) override;
  void SendCommonGameEvent(BiUtil::CommonGameEventType type, const std::vector<std::string>& data) override;
  void SendException(std::string_view type, std::string_view message, std::string_view protocol) override;
  void OnThirdPartyTracking(std::string_view event) override;

  void SendErrorEvent(std::string_view name, std::string_view message);  // for errors of external services

  // Sends an event with its revenue (in cents) to the external services, if the player has spent at least `threshold`
  // cents and installed the game less than `days` days ago. The first such event has the sum of all payments.
  void TrackIAPLTV(std::string_view event, uint64_t revenue, uint64_t threshold, uint32_t days);

  void LocalBackupImmediately();  // call this before the game might be closed, such as during an ad
  size_t Waiting() const { return events_.size(); }

  // Returns the player's type, which is sent with every event of the game. Set by the feature that determines it.
  static inline std::string_view (*playerTypeGroup)() = nullptr;

 private:
  struct Event {
    std::string type, payload;
  };
  void ThirdPartyTrack(std::string_view event, const EventSink::Values& values);
  bool MayTellError();  // limits the number of errors, because they can come in floods
  void Add(Event event);
  void SendBatch();
  engine::Task<> Upload(std::shared_ptr<google::protobuf::Message> batch);
  void CheckSession();
  void Restore();

  std::deque<Event> events_;
  bool changed_ = false;
  double backupDue_ = 0, sendDue_ = 0, sessionDue_ = 0;  // real time
  uint64_t sequence_ = 0;
  int64_t errorWindow_ = 0;
  int32_t errorsInWindow_ = 0;
  Service<AnalyticsService> service_{this};
};
