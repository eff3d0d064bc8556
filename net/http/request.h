#pragma once
#include "engine/fill.h"
#include "http_client.h"

// The texts that the player sees when a service refuses a request.
struct Refusals {
  const char* others = "";  // for all other codes; {0} stands for the code
  std::map<int, const char*> by_code = {};

  std::string Text(int code) const {
    const auto text = by_code.find(code);
    return text == by_code.end() ? Fill(others, code) : text->second;
  }
};

// Each request to a web service is a struct with its path, its reply, the texts for refusals, and its fields:
//
//   struct MailListQuestion : HttpRequest {
//     static constexpr const char* kPath = "/mail/client/v1/query/maillist/";
//     using Reply = MailListResp;
//     static inline const Refusals kRefusals{"请求邮件列表失败！"};
//     int user_id = 0, start = 0;
//     FIELDS(MailListQuestion, user_id, start)
//   };
//   SendRequest<MailListQuestion>(*this, {.user_id = 7}, [this](const MailListResp& reply) { … });
//
// - If the path isn't constant, the struct has a function `std::string Path() const` in place of `kPath`.
// - GET requests send the fields as the URL's query, without those that have no value. POST requests send them as JSON,
//   or what `std::string Body() const` returns.
// - Where a request differs from the following defaults, its struct has a member with the same name.
struct HttpRequest {
  static constexpr auto kSend = &HttpClient::DefPost;  // the function that sends the request
  static std::string Server() { return ""; }           // for functions that don't add the service's URL themselves
  using Reply = PlatformReply;                         // HttpReply: the handler gets the reply as it was received
  static inline const Refusals kRefusals;
  // True if the request changes something. Input is then blocked until the reply comes, and if none comes, the player
  // is told by CloseWindowsAfterUnconfirmedChange(), or by the request's `on_no_reply`.
  static constexpr bool kChanges = false;
};

template <class Request>
std::string UrlOf(const Request& request) {
  if constexpr (requires { request.Path(); })
    return Request::Server() + request.Path();
  else
    return Request::Server() + Request::kPath;
}

template <class Request>
HttpClient::Params QueryOf(const Request& request) {
  if constexpr (requires { typename Request::FieldsOf; })
    return Unpack<HttpClient::Params>(Pack(request));
  else
    return {};
}

template <class Request>
std::string BodyOf(const Request& request) {
  if constexpr (requires { request.Body(); })
    return request.Body();
  else if constexpr (requires { typename Request::FieldsOf; })
    return ToJson(request);
  else
    return "{}";
}

template <class Request>
using ReplyHandlerOf = std::function<void(const typename Request::Reply&)>;

// Sends a request, and calls `answered` with the reply, even if the service refuses. Calls `on_no_reply` if no reply
// came, and `unreadable` if it can't be read; without `unreadable`, `on_no_reply` is called for both. If `owner` is
// destroyed first, nothing is called.
template <class Request>
void SendRequest(const Object& owner, const Request& request, const ReplyHandlerOf<Request>& answered = {},
                 HttpClient::Failed on_no_reply = {}, const HttpClient::Failed& unreadable = {}) {
  using Reply = typename Request::Reply;
  HttpClient::ReplyHandler read;  // empty if nobody needs the reply
  if constexpr (std::same_as<Reply, HttpReply>)
    read = answered;
  else if (answered)
    read = HttpClient::As<Reply>(answered, unreadable);
  if (Request::kChanges) {
    read = HttpClient::WithOverlay(read);
    if (!on_no_reply) on_no_reply = [] { CloseWindowsAfterUnconfirmedChange(); };
  }
  HttpClient& client = HttpClient::Instance();
  if constexpr (std::same_as<decltype(Request::kSend), const HttpClient::GetFunction>)
    (client.*Request::kSend)(owner, UrlOf(request), read, on_no_reply, QueryOf(request));
  else
    (client.*Request::kSend)(owner, UrlOf(request), read, BodyOf(request), on_no_reply);
}
