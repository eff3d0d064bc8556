#pragma once
#include "core/module.h"

// The clubs: the way into their hall, and what the club service tells by itself.
class ModuleGuild : public BusinessModule {
 public:
  void Create(Arg args) override;
  void Show(Arg arg) override;

 private:
  template <class Push, void (*run)(const Push&)>
  void Hear(std::string_view body);
};

void ReloadOpenHall();  // nothing happens while the clubs' hall is closed
