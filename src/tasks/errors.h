// The errors that the player is told of, and what they suggest to do.
#pragma once
#include <cstdint>
#include <exception>
#include <stdexcept>
#include <string>

#include "base/date_time.h"

namespace pelmora {

enum class ApplicationErrorType : int32_t {
    Logout = 1,
    Synchronize = 2,
    Update = 3,
    Retry = 4,
    Resession = 5,
    ShouldInitialize = 6,
    None = 7,
    ContactCustomerSupport = 8,
    MustInitialize = 9,
    UpdateMaster = 10,
    Quit = 11
};

struct ApplicationException : std::runtime_error {
    ApplicationException(ApplicationErrorType type, const std::string& message) : runtime_error(message), Type(type) {}
    ApplicationErrorType Type;
};

struct TimeoutException : std::runtime_error {
    using runtime_error::runtime_error;
};

struct NetworkClientException : std::runtime_error {
    NetworkClientException(const std::string& message, bool canRetry) : runtime_error(message), CanRetry(canRetry) {}
    bool CanRetry;
};

enum class HttpClientExceptionType : int32_t { Others = 0, UnexpectedConnection = 1, OutOfSignalArea = 2 };

struct HttpClientException : NetworkClientException {
    HttpClientException(const std::string& message, std::string url, HttpClientExceptionType type, bool canRetry)
        : NetworkClientException(message, canRetry), Url(std::move(url)), ExceptionType(type) {}
    std::string Url;
    HttpClientExceptionType ExceptionType;
};

struct ConfirmRetryArg {
    std::exception_ptr Exception;
    std::string Url, MethodName;
    int32_t RetryCount = 0;
};

// Whether trying again may help.
bool IsTimeout(const std::exception_ptr& error);

// The error's text and those of what caused it, a line each, outermost first.
std::string ToStringRecursive(const std::exception_ptr& error);

// A time-out that grows while operations keep running into it.
class AdaptiveInterval {
public:
    AdaptiveInterval(TimeSpan minimum, TimeSpan additive, TimeSpan maximum)
        : Minimum(minimum), Additive(additive), Maximum(maximum), _current(minimum) {}
    TimeSpan Current() const { return _current; }
    void Increment() { _current = std::min(_current + Additive, Maximum); }
    void Reset() { _current = Minimum; }
    const TimeSpan Minimum, Additive, Maximum;

private:
    TimeSpan _current;
};

}  // namespace pelmora
