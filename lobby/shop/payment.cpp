#include "payment.h"

#include <cmath>
#include <nlohmann/json.hpp>

#include "core/global_event.h"
#include "core/ui/loading.h"
#include "core/ui/notice_tips.h"
#include "core/ui/toast.h"
#include "data/user.h"
#include "engine/config.h"
#include "lobby/login/module_login.h"
#include "sdk/calls.h"
#include "sdk/device.h"
#include "sdk/events.h"

using Json = nlohmann::ordered_json;  // a store reads what the mall wrote for it, as it came
using namespace qnsdk;

namespace payment {

constexpr int kOk = 200, kPaid = 1;
constexpr const char* kUnfinishedOrder = "998118";
constexpr float kPatience = 10;  // seconds; where no store answers, the player may go on

static std::unique_ptr<Object> purchase;  // under way; the overlay stands meanwhile
static bool isQueried = false;

// ---- small things ----

static Json Read(const std::string& text) try { return Json::parse(text); } catch (const std::exception& error) {
  throw NoAnswer(error.what());
}

static std::string TextOf(const Json& value) { return value.is_string() ? value.get<std::string>() : value.dump(); }

static std::string TextOf(const Json& object, const char* key) {  // which may be a number
  if (!object.contains(key) || object[key].is_null()) return "";
  return TextOf(object[key]);
}

static int NumberOf(const Json& object, const char* key) {  // which may be a text
  const std::string text = TextOf(object, key);
  return text.empty() ? 0 : std::stoi(text);
}

static void Toast(const std::string& text) {
  if (!text.empty()) ToastMsg::Instance().ShowMsg(text);
}

static int Gid() { return DataMgr::Instance().m_MyData.value().gid; }
static std::string MallUrl(const char* path) { return HttpConst::SHOP_BASEURL() + path; }

static void BeginPaying() {
  purchase = std::make_unique<Object>();
  UILoading::ShowLoading({.txt = "正在调起支付...",
                          .isShow = true,
                          .btnTxt = "返回",
                          .callback = [] { purchase.reset(); },
                          .showBtnTime = kPatience});
}

static void EndPaying() {
  if (!purchase) return;
  purchase.reset();
  UILoading::RemoveLoading();
}

// ---- whether it is paid ----

static void TellPaid(const std::string& text, const std::string& completion) {
  GlobalEvent::RefreshAts.Invoke();
  const auto complete = [completion] {
    GlobalEvent::RefreshAts.Invoke();
    QNCall::UCompleteOrder(completion);
  };
  ShowNotice({.warnInfo = text, .onSure = complete});
}

static void ReqOrderInfo(const std::string& orderNo, const std::string& completion) {
  const auto answered = [completion](const std::string& text) {
    const Json reply = Read(text);
    if (NumberOf(reply, "code") != kOk) return Toast(TextOf(reply, "message"));
    const Json& order = reply.at("data");
    if (NumberOf(order, "orderState") != kPaid) return Toast("未支付成功");
    TellPaid(Fill("支付订单已完成, 获得{0} {1} 个", "钻石", TextOf(order, "prodTotalValue")), completion);
  };
  HttpClient::Instance().GetWithHeadAsync(*ModuleLogin::CurrentAttempt(), MallUrl("order/orderInfo"), answered, {},
                                          {{"orderNo", orderNo}});
}

static void ReqShopHuaweiVerify(const std::string& purData) {
  const Json bought = Json::parse(purData);
  const Json question{{"gId", Gid()},
                      {"huaweiAppId", bought.at("applicationId")},
                      {"orderId", bought.at("orderId")},
                      {"payOrderId", bought.at("payOrderId")},
                      {"payType", bought.at("payType")},
                      {"price", bought.at("price")},
                      {"productId", bought.at("productId")},
                      {"purchaseTime", bought.at("purchaseTime")},
                      {"purchaseToken", bought.at("purchaseToken")}};
  const auto answered = [purData](const std::string& text) {
    const Json reply = Read(text);
    if (NumberOf(reply, "code") != kOk) return Toast(TextOf(reply, "message"));
    TellPaid("支付订单已完成", purData);
  };
  HttpClient::Instance().SentPostHaveHeadAsync(*ModuleLogin::CurrentAttempt(), MallUrl("pay/huawei/verify"), answered,
                                               question.dump());
}

// ---- vivo ----

static Json OrderOf(const ShopDatasItem& product, const char* appKey, const char* appSetting) {
  return {{"gId", Gid()},
          {appKey, config::Text(appSetting)},
          {"amount", product.amount},
          {"prodId", product.id},
          {"clientType", 2},
          {"payChannel", 2}};
}
static Json VivoOrder(const ShopDatasItem& product) { return OrderOf(product, "vivoAppId", "vivo_app_id"); }
static Json VivoPurchase(const ShopDatasItem&, const Json& order) { return order; }

static std::string VivoCompletion(const char* isReOrder, const std::string& transNo) {
  return Json{{"isReOrder", isReOrder}, {"transNo", transNo}}.dump();
}
static void VivoPaid(const Json& answer, const Json&) {
  ReqOrderInfo(TextOf(answer, "cpOrderNum"), VivoCompletion("false", TextOf(answer, "transNo")));
}
static void VivoRefused(const Json& answer) { Toast(TextOf(answer, "qnMsg")); }

static void VivoMissed(const Json& answer) {
  if (TextOf(answer, "qnStatus") != "0") return Toast(TextOf(answer, "qnMsg"));
  const Json orders = Json::parse(TextOf(answer, "cp_order_list")),
             trades = Json::parse(TextOf(answer, "trans_no_list"));
  if (orders.empty()) return;
  if (orders.size() != trades.size()) return Toast("订单cpOrder和transNo不相等");
  for (size_t i = 0; i < orders.size(); ++i) ReqOrderInfo(TextOf(orders[i]), VivoCompletion("true", TextOf(trades[i])));
}

// ---- Oppo ----

static Json OppoOrder(const ShopDatasItem& product) { return OrderOf(product, "oppoAppId", "oppo_app_id"); }
static Json OppoPurchase(const ShopDatasItem&, const Json& order) {
  return {{"orderNumber", order.at("order")},       {"backUrl", order.at("callbackUrl")},
          {"orderAmount", order.at("amount")},      {"productName", order.at("productName")},
          {"productDesc", order.at("productDesc")}, {"attachData", order.at("attach")}};
}
static void OppoPaid(const Json&, const Json& order) { ReqOrderInfo(TextOf(order, "order"), ""); }
static void OppoRefused(const Json& answer) {
  const std::string status = TextOf(answer, "qnStatus");
  Toast(status == "1004" ? "取消支付" : "支付失败" + status);
}
static void OppoMissed(const Json&) {}  // nothing is known of what this store says

// ---- Huawei ----

static Json HuaweiOrder(const ShopDatasItem& product) {
  return {{"gId", Gid()},
          {"developer_payload", ""},
          {"amount", product.amount},
          {"name", product.name},
          {"appReturnUrl", config::Text("pay_return_page")},
          {"orderSource", 1},
          {"prodId", product.id},
          {"clientType", 2},
          {"payChannel", 2}};
}
static Json HuaweiPurchase(const ShopDatasItem& product, const Json&) {
  return {{"channel", "1"},
          {"name", product.name},
          {"price", std::to_string(std::lround(product.amount * 100))},
          {"productId", std::to_string(product.id)},
          {"developerPayload", std::to_string(Gid())},
          {"serviceCatalog", "X6"}};
}
static void HuaweiPaid(const Json& answer, const Json&) { ReqShopHuaweiVerify(TextOf(answer, "purData")); }
static void HuaweiRefused(const Json& answer) {
  static const std::map<std::string, const char*> texts{{"60000", "取消支付"},       {"60001", "参数错误"},
                                                        {"60003", "商品信息错误"},   {"60004", "接口访问过频"},
                                                        {"60050", "未登录华为帐号"}, {"60051", "已经拥有该商品"}};
  const auto text = texts.find(TextOf(answer, "qnStatus"));
  if (text != texts.end()) return Toast(text->second);
  const std::string own = TextOf(answer, "qnMsg");
  if (own.empty()) return;
  Toast("取消支付");
  Toast(own);
}
static void HuaweiMissed(const Json& answer) {
  if (TextOf(answer, "qnStatus") == kUnfinishedOrder) ReqShopHuaweiVerify(TextOf(answer, "purData"));
}

// ---- all of them ----

struct Store : Channel {
  const char* path;                                                   // where the mall makes its orders
  Json (*Order)(const ShopDatasItem& product);                        // what the mall is asked
  Json (*Purchase)(const ShopDatasItem& product, const Json& order);  // and then the store
  void (*Paid)(const Json& answer, const Json& order);
  void (*Refused)(const Json& answer);
  void (*Missed)(const Json& answer);
};

static const Store& StoreOfPackage() {
  static constexpr Store stores[] = {
      {{".vivo", "Vivo", "V钻"}, "pay/buyProd4Vivo", VivoOrder, VivoPurchase, VivoPaid, VivoRefused, VivoMissed},
      {{".nearme.gamecenter", "", "O钻"},
       "pay/buyProd4Oppo",
       OppoOrder,
       OppoPurchase,
       OppoPaid,
       OppoRefused,
       OppoMissed},
      {{".huawei", "Huawei", "华钻"},
       "pay/buyProd",
       HuaweiOrder,
       HuaweiPurchase,
       HuaweiPaid,
       HuaweiRefused,
       HuaweiMissed},
      {{"", nullptr, "房卡"}, "pay/buyProd4Vivo", VivoOrder, VivoPurchase, VivoPaid, VivoRefused, VivoMissed},
  };
  const std::string package = NativeInterface::getPackageName();
  return *std::ranges::find_if(stores, [&](const Store& store) { return package.ends_with(store.package); });
}

const Channel& Package() { return StoreOfPackage(); }

void Listen() {
  QNEvent::RegisterEvent(QNEventName::EQUERY_ORDER, "payment", [](const std::string& answer) {
    if (DataMgr::Instance().m_MyData) StoreOfPackage().Missed(Json::parse(answer));
  });
  static Object always;
  GlobalEvent::onLogout.AddListener(always, [](const std::string&) {
    purchase.reset();
    isQueried = false;
  });
}

void QueryMissOrder() {
  if (std::exchange(isQueried, true)) return;
  QNCall::UQueryOrder("");
}

static void PayBack(const Json& order, const std::string& text) {
  isQueried = false;
  const Json answer = Json::parse(text);
  const Store& store = StoreOfPackage();
  if (TextOf(answer, "qnStatus") == "0")
    store.Paid(answer, order);
  else
    store.Refused(answer);
}

void Buy(const ShopDatasItem& product) {
  if (purchase) return;
  BeginPaying();
  const Store& store = StoreOfPackage();
  const auto ordered = [&store, product](const std::string& text) {
    const Json reply = Read(text);
    if (NumberOf(reply, "code") != kOk || !reply.contains("data") || reply["data"].is_null()) {
      EndPaying();
      return Toast(TextOf(reply, "message"));
    }
    const auto answered = [order = reply["data"], attempt = ModuleLogin::CurrentAttempt(),
                           own = Ref<Object>(*purchase)](const std::string& answer) {
      if (own) EndPaying();
      if (attempt) PayBack(order, answer);
    };
    QNEvent::RegisterOnce(QNEventName::EBUY, "payment", answered);
    QNCall::UBuyProduct(store.Purchase(product, reply["data"]).dump());
  };
  HttpClient::Instance().SentPostHaveHeadAsync(*purchase, MallUrl(store.path), ordered, store.Order(product).dump(),
                                               EndPaying);
}

}  // namespace payment
