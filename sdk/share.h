#pragma once
#include <SDL.h>

#include "core/ui/toast.h"
#include "core/utils.h"
#include "device.h"
#include "engine/config.h"

// The client can't send anything to WeChat. It copies the text to the clipboard instead, and opens WeChat if
// `chat_address` is set, so that the player can paste it there.
struct WxInterface {
  // Copies only the text, which contains the same information as the image.
  static void shareImageToSession(const std::string& text_to_copy) {
    SDL_SetClipboardText(text_to_copy.c_str());
    ToastMsg::Instance().ShowMsg("已复制，请到微信粘贴给好友");
    OpenWeChatAfterToast();
  }
  static void shareURLToSession(const std::string& text_to_copy, const std::string& url) {
    shareImageToSession(url.empty() ? text_to_copy : text_to_copy + "\n" + url);
  }
  static void CopyAndOpenWeChat(const std::string& text) {
    Utils::CopyStr(text);
    OpenWeChatAfterToast();
  }

 private:
  // Gives the player the time to read the toast, which WeChat covers.
  static void OpenWeChatAfterToast() {
    if (const std::string chat = config::Text("chat_address"); !chat.empty())
      After(ToastMsg::Instance(), ToastMsg::MSG_TIME, [chat] { OpenUrl(chat); });
  }
};
