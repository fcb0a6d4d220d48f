#include "core/LogGUI.h"

#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"

namespace Kalvora {

static const engine::Register<LogGUI> registered;

void LogGUI::Describe(ClassBuilder<LogGUI>& log) {
  log.Fields<&LogGUI::logFolder, &LogGUI::logExtension, &LogGUI::logAreaHeight, &LogGUI::showLogSize>();
}

void LogGUI::SetupLogger(const std::string& logName) { Unbuilt(); }
void LogGUI::HandleLog(engine::LogLevel level, std::string_view text) { Unbuilt(); }
std::vector<LogGUI::LogData> LogGUI::PrintingLogs() const { return Unbuilt(); }

}  // namespace Kalvora
