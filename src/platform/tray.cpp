#include "platform/tray.h"

#include "platform/tray_notice.h"

void show_tray_notice(const std::string&, const std::string&) {}
