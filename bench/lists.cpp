// Measures the client's own work for a frame in which a long list scrolls.
#include "core/lists/recycling_list.h"
#include "core/lists/table_view.h"
#include "engine/layout.h"
#include "engine/window.h"
#include "measure.h"
#include "unpainted.h"

static std::string Words(int i) { return "玩家昵称" + std::to_string(i); }

class Row : public TableViewItem<int> {
 public:
  Ref<Text> title, detail;
  SETTINGS(TableViewItem, title, detail)
  void ReFreshUI(int idx, const int&) override {
    title->text = Words(idx);
    detail->text = "房间" + std::to_string(600000 + idx);
  }
};

class Rows : public UITableView<Row, int> {
 public:
  int NumberOfCellsInTableView() override { return m_Datas; }
};

static void AddTable(int rows) {
  Rows& list = *layout::Read(R"(<Rows size="800x600"><Row bind="Cell" size="800x100" image="UI_Common/row">
      <Text bind="title" at="-200,0" size="300x40"/><Text bind="detail" at="100,0" size="300x40"/>
      <Button at="320,0" size="120x60" image="UI_Common/button_gold" text="加入"/></Row></Rows>)")
                    .Get<Rows>();
  list.m_Datas = rows;
  list.ReloadData();
}

static void AddRecyclingList(int rows) {
  RecyclingList& list = *layout::Read(R"(<RecyclingList size="800x600"><Image bind="ChildObj" size="800x100"
      image="UI_Common/row"><Text name="title" size="300x40"/></Image></RecyclingList>)")
                             .Get<RecyclingList>();
  list.Show(rows, [](Node& row, int index) { row.FindChildComponent<Text>("title")->text = Words(index); });
}

static void Scroll(Canvas& canvas, const char* name, double bound, void (*add)(int rows), int rows) {
  constexpr float kScrolled = 17;  // points per frame
  Stage stage;
  add(rows);
  LimitTime(name, bound, 20, [&] {
    stage.pointer.Add(Pointer::Act::Wheel, {}, {0, kScrolled});
    stage.Frame(0.02f, &canvas);
  });
}

int main() {
  RegisterClasses(layout::WidgetClasses());
  RegisterClasses(WithComponents<Rows, Row, RecyclingList>({}));
  Window window("lists");
  Scroll(window.canvas(), "scrolling 1,000 rows", 0.1, AddTable, 1000);
  Scroll(window.canvas(), "scrolling 10,000, recycled", 0.02, AddRecyclingList, 10000);
}
