#pragma once
#include <algorithm>

#include "module.h"

struct IReleasWhenChangeProj {
  virtual void ReleaseWhenChangeProj() = 0;  // drop what belongs to the edition
  virtual void ReloadData() {}               // take it from the edition that is current now
};
struct IReleaseWhenLogout {
  virtual void ReleaseWhenLogout() = 0;
  virtual void ReloadDataWhenLogin() {}
};
struct IReleaseAll : IReleasWhenChangeProj, IReleaseWhenLogout {};

// Who holds something of the signed-in user or of the current edition. A listener that was destroyed is passed over.
class ReleaseManager : public ServiceModule<ReleaseManager> {
 public:
  template <class T>
  void Add(T* listener) {  // for each of the two roles that it has
    if constexpr (std::is_base_of_v<IReleaseWhenLogout, T>) AddOnce<IReleaseWhenLogout>(logouts, listener);
    if constexpr (std::is_base_of_v<IReleasWhenChangeProj, T>) AddOnce<IReleasWhenChangeProj>(changeProjs, listener);
  }

  void OnLogout() { Each(logouts, &IReleaseWhenLogout::ReleaseWhenLogout); }
  void OnChangeProj() { Each(changeProjs, &IReleasWhenChangeProj::ReleaseWhenChangeProj); }
  void ReloadData() {
    Each(logouts, &IReleaseWhenLogout::ReloadDataWhenLogin);
    Each(changeProjs, &IReleasWhenChangeProj::ReloadData);
  }

 private:
  template <class Role>
  using Listeners = std::vector<std::pair<Ref<Object>, Role*>>;

  template <class Role, class T>
  static void AddOnce(Listeners<Role>& all, T* listener) {
    const std::pair<Ref<Object>, Role*> entry(listener, listener);
    if (std::find(all.begin(), all.end(), entry) == all.end()) all.push_back(entry);
  }
  template <class Role>
  static void Each(const Listeners<Role>& all, void (Role::*call)()) {
    for (const auto& [owner, listener] : Listeners<Role>(all))  // a listener may bring others
      if (owner) (listener->*call)();
  }

  Listeners<IReleasWhenChangeProj> changeProjs;
  Listeners<IReleaseWhenLogout> logouts;
};
