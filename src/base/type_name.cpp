#include "base/type_name.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

namespace pelmora {

std::string ShortName(const std::type_info& type) {
    const std::unique_ptr<char, decltype(&std::free)> full(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                           std::free);
    const std::string name = full ? full.get() : type.name();
    const auto last = name.rfind("::", name.find('<'));
    return last == name.npos ? name : name.substr(last + 2);
}

const std::type_info* BaseOf(const std::type_info& type) {
    if (const auto* single = dynamic_cast<const abi::__si_class_type_info*>(&type)) return single->__base_type;
    if (const auto* several = dynamic_cast<const abi::__vmi_class_type_info*>(&type))
        return several->__base_info[0].__base_type;
    return nullptr;
}

}  // namespace pelmora
