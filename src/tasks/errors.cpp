#include "tasks/errors.h"

#include "base/enum_members.h"

namespace pelmora {

namespace {
constexpr const char* kErrorTypeNames[] = {"Logout",         "Synchronize",      "Update", "Retry",
                                           "Resession",      "ShouldInitialize", "None",   "ContactCustomerSupport",
                                           "MustInitialize", "UpdateMaster",     "Quit"};
static_assert(std::size(kErrorTypeNames) == CountMembers<ApplicationErrorType, 1>());
}  // namespace

bool IsTimeout(const std::exception_ptr& error) {
    if (!error) return false;
    try {
        std::rethrow_exception(error);
    } catch (const TimeoutException&) {
        return true;
    } catch (const NetworkClientException& e) {
        return e.CanRetry;
    } catch (const ApplicationException& e) {
        return e.Type == ApplicationErrorType::Retry;
    } catch (...) {
        return false;
    }
}

std::string ToStringRecursive(const std::exception_ptr& error) {
    if (!error) return {};
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& e) {
        const auto* http = dynamic_cast<const HttpClientException*>(&e);
        const auto* application = dynamic_cast<const ApplicationException*>(&e);
        const auto* nested = dynamic_cast<const std::nested_exception*>(&e);
        return (http ? "url: " + http->Url + "\n" : "") + e.what() + "\n" +
               (application ? kErrorTypeNames[int(application->Type) - 1] + std::string("\n") : "") +
               (nested ? ToStringRecursive(nested->nested_ptr()) : "");
    } catch (...) {
        return "unknown error\n";
    }
}

}  // namespace pelmora
