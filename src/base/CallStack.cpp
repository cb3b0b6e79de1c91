/*
 * Lists the functions the calling thread is in, as readable names. The unwinder first fills a
 * fixed array with addresses, without a lock. Then, under one lock, each address gets its name
 * from a cache shared by all threads, or from the dynamic linker and the demangler when it is new.
 * The demangled signature is cut down to type and function.
 */
#include "base/CallStack.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <unwind.h>

namespace Quorvel {
namespace {

struct Addresses {
  std::array<void*, 64> At{};
  std::size_t Count = 0;
};

_Unwind_Reason_Code Collect(_Unwind_Context* context, void* into) {
  auto& addresses = *static_cast<Addresses*>(into);
  if (addresses.Count == addresses.At.size()) return _URC_END_OF_STACK;
  // The unwinder gives the return address, which may already belong to the next function when a
  // call is the last instruction; one byte back lies within the call.
  addresses.At[addresses.Count++] = reinterpret_cast<void*>(_Unwind_GetIP(context) - 1);  // inside the call
  return _URC_NO_REASON;
}

std::string NameAt(void* address) {
  Dl_info info{};
  if (!dladdr(address, &info)) return fmt::format("{}", address);
  if (!info.dli_sname) {
    const std::string_view module = info.dli_fname;
    return fmt::format(
        "{}+{:#x}", module.substr(module.rfind('/') + 1),
        reinterpret_cast<std::uintptr_t>(address) - reinterpret_cast<std::uintptr_t>(info.dli_fbase));
  }
  int status = 0;
  // The demangler allocates with malloc, hence std::free. It gives null for names that aren't
  // mangled, such as those of C functions, which are then used as they are.
  const std::unique_ptr<char, void (*)(void*)> name(
      abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &status), std::free);
  return FrameName(name ? name.get() : info.dli_sname);
}

}  // namespace

std::vector<std::string> CurrentCallStack() {
  Addresses addresses;
  _Unwind_Backtrace(&Collect, &addresses);
  // Finding a name walks the whole symbol table, so each address is looked up once.
  // Never destroyed: other threads may log until the very end.
  static std::mutex lock;
  static auto& known = *new std::unordered_map<void*, std::string>;
  const std::lock_guard guard(lock);
  std::vector<std::string> frames;
  for (std::size_t i = 1; i < addresses.Count; ++i) {  // without this function
    const auto [entry, isNew] = known.try_emplace(addresses.At[i]);
    if (isNew) entry->second = NameAt(addresses.At[i]);
    frames.push_back(entry->second);
  }
  return frames;
}

std::string FrameName(std::string_view function) {
  constexpr std::string_view anonymous = "(anonymous namespace)::";
  std::string name;  // without template arguments, parameters and return type
  int depth = 0;
  for (std::size_t i = 0; i < function.size(); ++i) {
    const std::string_view rest = function.substr(i);
    if (rest.starts_with(anonymous)) {
      i += anonymous.size() - 1;
    } else if (rest.starts_with("operator")) {
      // "operator<<" and "operator()" hold characters that would otherwise count as template
      // brackets or end the name, so the operator is taken whole, up to the parenthesis of its
      // parameters.
      const std::size_t end = std::min(rest.find('(', rest.starts_with("operator()") ? 10 : 8), rest.size());
      if (depth == 0) name += rest.substr(0, end);
      i += end - 1;
    } else if (rest[0] == '<') {
      ++depth;
    } else if (rest[0] == '>') {
      --depth;
    } else if (depth == 0) {
      if (rest[0] == '(') break;
      // What precedes a blank outside template arguments was the return type: "int A::B<int>(int)"
      // leaves "A::B".
      if (rest[0] == ' ') {
        name.clear();
      } else {
        name += rest[0];
      }
    }
  }
  const std::size_t split = name.rfind("::");
  const std::string type = split == std::string::npos ? "" : name.substr(0, split);
  std::string frame;
  for (std::size_t i = 0; i < type.size(); ++i) {
    const bool separator = type.compare(i, 2, "::") == 0;
    frame += separator ? '.' : type[i];
    i += separator;
  }
  return frame + ":" + (split == std::string::npos ? name : name.substr(split + 2));
}

}  // namespace Quorvel
