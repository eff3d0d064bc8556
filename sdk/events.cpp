#include "events.h"

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>

#include "core/log.h"
#include "engine/guard.h"
#include "net/thread_queue.h"

namespace qnsdk {

struct Registered {
  std::string key;
  QNEvent::Handler handler;
  bool isAutoRemove = false;
};

static std::vector<Registered>& HandlersOf(const std::string& event) {
  static std::map<std::string, std::vector<Registered>> all;
  return all[event];
}

static void Register(const std::string& event, Registered handler) {
  auto& handlers = HandlersOf(event);
  const auto old = std::ranges::find(handlers, handler.key, &Registered::key);
  if (old == handlers.end())
    handlers.push_back(std::move(handler));
  else
    *old = std::move(handler);
}

void QNEvent::RegisterEvent(const std::string& event, const std::string& key, Handler handler) {
  Register(event, {.key = key, .handler = std::move(handler)});
}

void QNEvent::RegisterOnce(const std::string& event, const std::string& key, Handler handler) {
  Register(event, {.key = key, .handler = std::move(handler), .isAutoRemove = true});
}

void QNEvent::SendEvent(const std::string& event, const std::string& sdk_reply) {
  auto& handlers = HandlersOf(event);
  for (const Registered& each : std::vector(handlers)) {
    if (each.isAutoRemove) std::erase_if(handlers, [&](const Registered& own) { return own.key == each.key; });
    each.handler(sdk_reply);
  }
}

static void CallHandlersOf(const std::string& method, const std::vector<std::string>& args) {
  static const std::map<std::string, const char*> events{{"UInitResult", QNEventName::ESDK_INIT},
                                                         {"ULoginResult", QNEventName::ESDK_LOGIN},
                                                         {"UOutLoginResult", QNEventName::ESDK_LOGIN_OUT},
                                                         {"UBuyResult", QNEventName::EBUY},
                                                         {"UCompleteOrderResult", QNEventName::ESURE_ORDER},
                                                         {"UQueryOrderResult", QNEventName::EQUERY_ORDER},
                                                         {"UBackKey", QNEventName::EBACK_KEY}};
  if (args.empty()) return;
  if (const auto event = events.find(method); event != events.end()) return QNEvent::SendEvent(event->second, args[0]);
  if (method != "UBackFunc") return;
  const auto answer = nlohmann::json::parse(args[0], nullptr, false);
  if (args.size() == 1 && answer.is_object() && answer.contains("qnevent")) {
    const auto& event = answer["qnevent"];
    return QNEvent::SendEvent(event.is_string() ? event.get<std::string>() : event.dump(), args[0]);
  }
  Debuger::LogError("QNBack", "通用回调接口 不包含事件名");
}

struct Called {
  std::string method;
  std::vector<std::string> args;
};
static ThreadQueue<Called> called;

void QNBack::Call(const std::string& method, const std::vector<std::string>& args) { called.Enqueue({method, args}); }

void QNBack::CallPendingHandlers() {
  while (const auto next = called.Dequeue())
    Guard(QNBack(), next->method.c_str(), [&] { CallHandlersOf(next->method, next->args); });
}

}  // namespace qnsdk
