#pragma once
#include "core/module.h"
#include "engine/node.h"

// The platform's pool of views, which nothing uses yet: the tables draw tiles and cards without it. One that was given
// back waits, detached and hidden, for the next request under its path.
class MonoBase : public Component {
 public:
  std::string Name;  // the path it was made for
  virtual void OnCreate() {}
  virtual void OnRecycler();
  virtual void Dispose() { node().Destroy(); }
};

class RecyclerFactory : public ServiceModule<RecyclerFactory> {
 public:
  Lease<MonoBase> CreateObject(const std::string& fabName);  // none: no such template, or it is no view
  void ReleaseView(Lease<MonoBase> view);
  void Clear();  // what waits is destroyed; what is in use stays

 private:
  std::map<std::string, Pool<MonoBase>> recycMap;
};
