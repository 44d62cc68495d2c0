// What a class is called and what it derives from, asked at run time.
#pragma once
#include <string>
#include <typeinfo>

namespace pelmora {

// "ShopRowModel": without its namespaces.
std::string ShortName(const std::type_info& type);

// Null for a class without a base; of several bases, the first.
const std::type_info* BaseOf(const std::type_info& type);

}  // namespace pelmora
