#pragma once
#include <functional>

#include "dungeon/view/message_manager.h"
#include "navigation/common_dialog_mode.h"
#include "tasks/routine.h"

namespace pelmora {

// What a run tells and asks the player: lines of its log, and boxes that wait for an answer. The arguments fill the
// term's placeholders: Message(RunTexts::EquipFormat, name).
class RunTalk {
public:
    explicit RunTalk(int32_t historyCount) : _messageManager(historyCount) {}
    MessageManager& Msg() { return _messageManager; }

    template <class... Args>
    void Message(Term term, const Args&... args) {
        _messageManager.Write(term, {FormatArg(args)...});
    }
    template <class... Args>
    Routine MessageWithWait(Term term, const Args&... args) {  // written at once, then held
        Message(term, args...);
        return Hold(0.48f);
    }
    template <class... Args>
    Routine EffectMessage(Term term, const Args&... args) {
        Message(term, args...);
        return Hold(0.8f);
    }

    // A text and which buttons its box has. The page shows it; alone, a run agrees.
    std::function<Task<bool>(std::string text, CommonDialogMode mode)> ShowMessageBox;
    Task<bool> ShowBox(std::string text, CommonDialogMode mode = CommonDialogMode::Ok) {
        return ShowMessageBox ? ShowMessageBox(std::move(text), mode) : FromResult(true);
    }
    template <class... Args>
    Task<bool> Ask(Term term, const Args&... args) {
        return ShowBox(_messageManager.Localize(term, {FormatArg(args)...}), CommonDialogMode::OkCancel);
    }
    template <class... Args>
    Task<bool> Tell(Term term, const Args&... args) {
        return ShowBox(_messageManager.Localize(term, {FormatArg(args)...}));
    }

private:
    static Routine Hold(float seconds) { co_await Seconds(seconds); }
    MessageManager _messageManager;
};

}  // namespace pelmora
