// Events of play, each a fixed prefix and an id. Views find the service in their data bag:
//     GetDataBagValue<IAnalytics>(*this)->CustomEvent("Purchase", row.Id);  // "Purchase 12"
#pragma once
#include <iostream>
#include <string>

namespace pelmora {

class IAnalytics {
public:
    virtual ~IAnalytics() = default;
    void CustomEvent(const std::string& prefix, int32_t id) { Send(prefix + " " + std::to_string(id)); }

protected:
    virtual void Send(const std::string& eventName) = 0;
};

// Writes to the developer log. Nothing leaves the machine.
class LocalAnalytics final : public IAnalytics {
    void Send(const std::string& eventName) override { std::clog << "Analytics: " << eventName << "\n"; }
};

}  // namespace pelmora
