#include "module_login.h"

#include "core/ui/ui_manager.h"

void ModuleLogin::Show(Arg) { UIManager::Instance().OpenPage(UIDef::UI_LOGIN); }
