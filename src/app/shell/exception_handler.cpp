#include "app/shell/exception_handler.h"

#include <algorithm>
#include <cstdio>
#include <iostream>
#include <system_error>

#include "base/format_exception.h"
#include "navigation/page_view.h"
#include "storage/resource_loader_exception.h"
#include "storage/storage.h"
#include "texts/terms/common.h"

namespace pelmora {

using Common = TermDefinition::Common;

// ── the dialog

namespace {
class ErrorDialog final : public Dialog<ErrorDialogModel, bool> {
    Part<engine::Text> _description{this, "description"};
    Part<CommonButton> _close{this, "close"};
    void Bind(ErrorDialogModel& model) override {
        Show(_description, model.Description);
        Show(_close, model.CloseBtnLabel);
    }
};
}  // namespace
REGISTER_VIEW(ErrorDialog, "Dialogs/ErrorDialog");

// ── what it says

namespace {
template <class Cause>
bool IsCausedBy(const std::exception& error) {
    try {
        std::rethrow_if_nested(error);
    } catch (const Cause&) {
        return true;
    } catch (...) {
    }
    return false;
}

struct ErrorReaction {
    ApplicationErrorType type;
    bool leadsToTitle;
};
// The greater address belongs to the more urgent type.
const ErrorReaction* GetReaction(ApplicationErrorType type) {
    using enum ApplicationErrorType;
    static constexpr ErrorReaction rising[] = {{Quit, false},         {None, false},
                                               {Resession, false},    {Synchronize, false},
                                               {Retry, false},        {Logout, true},
                                               {UpdateMaster, true},  {ContactCustomerSupport, true},
                                               {Update, false},       {ShouldInitialize, true},
                                               {MustInitialize, true}};
    return std::ranges::find(rising, type, &ErrorReaction::type);
}
}  // namespace

std::optional<ApplicationException> ExceptionHandler::ToApplicationException(const std::exception_ptr& error) {
    const auto told = [](const std::string& message) {
        return ApplicationException(ApplicationErrorType::None, message);
    };
    if (IsTimeout(error)) return {};
    try {
        std::rethrow_exception(error);
    } catch (const Cancelled&) {
        return {};
    } catch (const ApplicationException& e) {
        return e;
    } catch (const std::system_error&) {  // of files and streams
        return told(Common::IOErrorMessage());
    } catch (const FileNotFoundException&) {
        return told(Common::IOErrorMessage());
    } catch (const HttpClientException& e) {
        if (IsCausedBy<FormatException>(e)) return ApplicationException(ApplicationErrorType::Synchronize, "");
        return told(e.ExceptionType == HttpClientExceptionType::OutOfSignalArea ? Common::OutOfSignalAreaErrorMessage()
                                                                                : Common::UnexpectedErrorMessage());
    } catch (const ResourceLoaderException& e) {
        if (!IsCausedBy<HttpClientException>(e)) return {};
        return told(Common::ConnectionTimeoutErrorMessage());
    } catch (const std::nested_exception& e) {  // it says where; its cause says what
        return e.nested_ptr() ? ToApplicationException(e.nested_ptr()) : told(Common::UnexpectedErrorMessage());
    } catch (...) {
        return told(Common::UnexpectedErrorMessage());
    }
}

// ── one after another

ExceptionHandler::ExceptionHandler(PageGroupNavigator& navigator, DialogGroupRef group,
                                   engine::SceneObject& errorDialogParent)
    : _navigator(navigator),
      _group(std::move(group)),
      _parent(errorDialogParent),
      _unhandled(Scheduler::Current().UnhandledException().Subscribe(
          [this](std::exception_ptr error) { Handle(std::move(error)); })) {}

void ExceptionHandler::Handle(std::exception_ptr error) {
    const auto told = ToApplicationException(error);
    if (!told) return;
    std::clog << "ERROR : " << ToStringRecursive(error);
    _queue.push_back(*told);
    if (_queue.size() == 1) ShowAsync().FireAndForget();
}

// What is thrown here would come back as the next error. One without a message isn't told, but may lead to the title.
Task<> ExceptionHandler::ShowAsync() {
    const auto* reaction = GetReaction(ApplicationErrorType::None);
    bool isLeaving = false;
    try {
        std::string last;
        for (; !_queue.empty(); _queue.pop_front()) {
            reaction = std::max(reaction, GetReaction(_queue.front().Type));
            const std::string message = _queue.front().what();
            if (message.empty() || message == last) continue;
            last = message;
            // A stored run is never the cause of an I/O error, so the player is not asked to delete it.
            const bool isInRun = message != Common::IOErrorMessage() && HasStoredRun();
            const auto model = std::make_shared<ErrorDialogModel>();
            model->Description = message;
            model->CloseBtnLabel = isInRun ? Common::DeleteDungeonInterruptionDataAndLogout() : Common::GoBackTitle();
            co_await pelmora::ShowAsync(_group, model, {}, {.Parent = _parent});
            if (isInRun && co_await pelmora::ShowAsync(
                               _group, Common::ExceptionDialogManager_ConfirmDeleteDungeonInterruptionData(),
                               CommonDialogMode::DangerCancel,
                               {Common::Cancel(), Common::DeleteDungeonInterruptionDataAndLogout()}))
                DeleteStoredRun();
            NavigateToStartup();
            isLeaving = true;
        }
    } catch (const std::exception& e) {
        std::fprintf(stderr, "Exception on ExceptionHandler.ShowIterator: %s\n", e.what());
    }
    _queue.clear();
    if (!isLeaving && reaction->leadsToTitle) NavigateToStartup();
}

void ExceptionHandler::NavigateToStartup() {
    const auto& title = _navigator.StartingGroupKey;
    const auto* page = _navigator.CurrentPage();
    // The title may have been left for a group that could not be entered.
    const bool isLeft = page && page->NavigationToken.IsCancellationRequested();
    if (_navigator.CurrentGroupKey() != title || isLeft) _navigator.NavigateAsync(title).FireAndForget();
}

}  // namespace pelmora
