#include "recycler.h"

#include "engine/layout.h"
#include "engine/tween.h"

void MonoBase::OnRecycler() {
  StopTweens(node(), Tween::Move | Tween::Scale | Tween::Rotate);
  node().Show(false);
  node().SetParent(nullptr);
}

Ref<MonoBase> RecyclerFactory::CreateObject(const std::string& fabName) {
  std::vector<Ref<MonoBase>>& waiting = recycMap[fabName];
  Ref<MonoBase> view;
  while (!view && !waiting.empty()) {
    view = waiting.back();
    waiting.pop_back();
  }
  if (!view) {
    const Ref<Node> prefab = layout::Load(fabName);
    if (!prefab) {
      LogError(*this, "Load() Fab Not Found: {0}", fabName);
      LogError(*this, "Create Prefab Error path is {0}", fabName);
      return {};
    }
    view = prefab->Clone().Get<MonoBase>();
    if (!view) return {};
  }
  view->Name = view->node().name = fabName;
  view->OnCreate();
  view->IsRecycler = false;
  return view;
}

void RecyclerFactory::ReleaseView(Ref<MonoBase> view) {
  if (!view || std::exchange(view->IsRecycler, true)) return;
  view->OnRecycler();
  recycMap[view->Name].push_back(view);
}

void RecyclerFactory::Clear() {
  for (const auto& [name, waiting] : std::exchange(recycMap, {}))
    for (const Ref<MonoBase>& view : waiting)
      if (view) view->Dispose();
}
