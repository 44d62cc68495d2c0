// For developers: the console, and the latest warnings and errors of a run, which its debug menu shows.
#pragma once
#include <deque>
#include <iostream>
#include <string>

#include "base/format.h"
#include "tasks/events.h"

namespace pelmora {

namespace DLog {
template <class... Args>
void D(std::string_view format, const Args&... args) {
    std::clog << Format(format, args...) << "\n";
}
template <class... Args>
void W(std::string_view format, const Args&... args) {
    D("WARNING : {0}", Format(format, args...));
}
template <class... Args>
void E(std::string_view format, const Args&... args) {
    D("ERROR : {0}", Format(format, args...));
}
}  // namespace DLog

class Logger {
public:
    static constexpr std::size_t MaxQueueSize = 10;
    void LogWarning(std::string text, bool isShowing) { Log(_warnings, _warningAdd, std::move(text), isShowing); }
    void LogError(std::string text, bool isShowing) { Log(_errors, _errorAdd, std::move(text), isShowing); }
    std::string GetWarnings() const { return Join(_warnings); }  // a line each, the oldest first
    std::string GetErrors() const { return Join(_errors); }
    // How many are kept now, and whether they are to be shown.
    const Subject<std::size_t, bool>& ObserveWarningAdd() const { return _warningAdd; }
    const Subject<std::size_t, bool>& ObserveErrorAdd() const { return _errorAdd; }

private:
    using Queue = std::deque<std::string>;
    static void Log(Queue& queue, const Subject<std::size_t, bool>& added, std::string text, bool isShowing) {
        if (queue.size() == MaxQueueSize) queue.pop_front();
        queue.push_back(std::move(text));
        added.OnNext(queue.size(), isShowing);
    }
    static std::string Join(const Queue& queue) {
        std::string all;
        for (const auto& text : queue) all += (all.empty() ? "" : "\n") + text;
        return all;
    }
    Queue _warnings, _errors;
    Subject<std::size_t, bool> _warningAdd, _errorAdd;
};

}  // namespace pelmora
