// The rows of the home's option menu and of a run's settings. Both read one table, in option_rows.cpp.
#pragma once
#include <memory>
#include <vector>

namespace pelmora {

class DialogBase;
class ListView;
class OptionModel;
struct OptionMenu;

// Lists a run's settings, or with the tables' entries the home's option menu. Until the menu gets another model, labels
// follow the options in place, which keeps scroll position and cursor.
void ListOptions(DialogBase& menu, ListView& list, OptionModel& options,
                 const std::vector<std::shared_ptr<OptionMenu>>* entries = nullptr);

}  // namespace pelmora
