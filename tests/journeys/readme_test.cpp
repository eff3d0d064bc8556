#include <SDL_render.h>

#include "sdk/device.h"
#include "table.h"

// Takes the pictures at the beginning of the README.
class Readme : public TableJourney {};

TEST_F(Readme, TakesPictures) {
  SDL_SetWindowSize(SDL_RenderGetWindow(window.canvas().renderer()), 960, 540);
  DataMgr::Instance().m_MyData->nickName = "山间明月";
  ReopenHall();
  UntilSees("公告", "the menu");
  Seconds(1);
  Photograph("hall");

  AppInfo::Is3d = true;
  SimulateRooms(servers, {.wall = {11, 12, 13, 17, 18, 19, 22, 24, 26, 33, 36, 39, 41,  // nobody can win soon
                                   12, 15, 18, 22, 25, 28, 32, 35, 38, 41, 42, 43, 44,  //
                                   13, 16, 19, 23, 26, 29, 33, 36, 39, 41, 42, 43, 44,  //
                                   12, 15, 18, 22, 25, 28, 32, 35, 38, 41, 42, 43, 44},
                          .pace = 0.1f});
  Open();
  for (int turn = 1; turn < 10; ++turn) {
    UntilMyTurn();
    Discard();
  }
  UntilMyTurn();
  Seconds(1.5f);
  Photograph("table");
}
