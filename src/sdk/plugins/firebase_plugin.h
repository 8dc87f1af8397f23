#pragma once
#include "core/manager.h"
#include "sdk/ads/ad_network.h"
#include "sdk/event_sink.h"

// Connects the game with the external statistics service: sends events and the revenue of ads, and receives messages to
// the player's device.
class FirebasePlugin : public Manager<FirebasePlugin> {
 public:
  void Initialize(engine::Ref<EventSink> sink);
  bool IsReady() const { return bool(sink_); }
  void OnFrame(float) override;

  void TrackEvent(std::string_view name, const EventSink::Values& values = {});
  void TrackAdRevenue(const AdRevenue& revenue);
  void Report(std::string_view type, std::string_view message);
  const engine::Ref<EventSink>& Sink() const { return sink_; }

 private:
  void TrackTotal(double dollars);
  void TrackDay(double dollars);
  void OnToken(const std::string& token);
  void OnMessage(const std::map<std::string, std::string>& data);
  engine::Task<> TellFirst();
  void OnLink(const std::string& address);
  engine::Task<> BindToken();
  engine::Ref<EventSink> sink_;
  bool userIdSet_ = false, tokenUpdated_ = false;
};
