#include "plugin/foundation/platform/platform.h"

#include <arpa/inet.h>
#include <dirent.h>
#include <dlfcn.h>
#include <glib.h>
#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <memory>

#include "host/api/unix.h"
#include "plugin/foundation/base/extension.h"
#include "plugin/foundation/platform/desktop/desktop.h"
#include "plugin/foundation/text/strings.h"

namespace {

constexpr const char* kShellCharacters = ";`$><|'{}*?&\\\"()\n\r";

struct CloseDir {
  void operator()(DIR* folder) const { closedir(folder); }
};
struct GLibFree {
  void operator()(char* block) const { g_free(block); }
};

const char* pluginBinary() { return hostUnix_GetPluginFilePath(gExtensionID, kPluginSharedObject); }

HostBlock<char> convert(const char* text, decltype(g_locale_to_utf8)* conversion) {
  if (!text) return nullptr;
  const std::unique_ptr<char, GLibFree> converted(conversion(text, -1, nullptr, nullptr, nullptr));
  return HostBlock<char>(miCopyStrImpl(converted ? converted.get() : text));
}

const DesktopFunctions* desktop() {
  static const auto* functions = [] {
    void* module = dlopen((mdGetAppDir() + "/verane-desktop.so").c_str(), RTLD_NOW);
    return static_cast<const DesktopFunctions*>(module ? dlsym(module, "veraneDesktop") : nullptr);
  }();
  return functions;
}

}  // namespace

// --- folders ---

bool MatchName(const char* name, const char* pattern, bool ignoreCase) {
  // The last "*" passed, and where the run of characters that it stands for ends so far.
  const char *star = nullptr, *runEnd = nullptr;
  while (*name) {
    if (*pattern == '*') {
      star = ++pattern;
      runEnd = name;
    } else if (ignoreCase ? g_ascii_tolower(*name) == g_ascii_tolower(*pattern) : *name == *pattern) {
      ++name, ++pattern;
    } else if (star) {
      pattern = star;
      name = ++runEnd;
    } else {
      return false;
    }
  }
  while (*pattern == '*') ++pattern;
  return !*pattern;
}

miVector<miBasicString> GetAllDirEntries(const char* folder, const char* pattern, bool ignoreCase) {
  miVector<miBasicString> entries;
  const std::unique_ptr<DIR, CloseDir> open(opendir(folder));
  if (!open) return entries;
  while (const dirent* entry = readdir(open.get()))
    if (MatchName(entry->d_name, pattern, ignoreCase))
      entries.push_back(miBasicString(folder) + "/" + entry->d_name);
  return entries;
}

const char* mdReadDir(const char* folder, const char* pattern, DirIterator* iterator) {
  *iterator = {GetAllDirEntries(folder, pattern, true)};
  return mdReadNext(iterator);
}

const char* mdReadNext(DirIterator* iterator) {
  return iterator->next < iterator->entries.size() ? iterator->entries[iterator->next++].c_str() : nullptr;
}

void mdCloseDir(DirIterator* iterator) { *iterator = {}; }

i32 mdChdir(const char* path) { return path ? chdir(path) : -1; }

std::string mdGetAppDir() {
  const std::string binary = pluginBinary();
  const size_t slash = binary.rfind('/');
  return slash == std::string::npos ? "" : binary.substr(0, slash);
}

CQSPathName miCreatePathNameOfPluginBinary() { return CQSPathName(pluginBinary()); }

// --- texts ---

HostBlock<char> unix_locale_from_utf8(const char* text) { return convert(text, g_locale_from_utf8); }
HostBlock<char> unix_locale_to_utf8(const char* text) { return convert(text, g_locale_to_utf8); }

void mdOutputDebugString(const char* text) { std::fputs(text, stderr); }

bool mdIsCommandLineSafe(const char* text) {
  return g_utf8_validate(text, -1, nullptr) && !std::strpbrk(text, kShellCharacters);
}

// --- network ---

bool mdNetworkResolveHostname(const char* name, char* address, i32 seconds) {
  struct Request {
    std::string name;
    addrinfo wanted{};
    gaicb lookup{};
  };
  auto request = std::make_unique<Request>();
  request->name = name;
  request->wanted.ai_family = AF_INET;
  request->wanted.ai_socktype = SOCK_STREAM;
  request->lookup.ar_name = request->name.c_str();
  request->lookup.ar_request = &request->wanted;
  gaicb* lookup = &request->lookup;
  if (getaddrinfo_a(GAI_NOWAIT, &lookup, 1, nullptr) != 0) return false;
  const timespec limit{seconds, 0};
  while (gai_suspend(&lookup, 1, &limit) == EAI_INTR) {
  }
  if (gai_error(lookup) == EAI_INPROGRESS) gai_cancel(lookup);
  const int error = gai_error(lookup);
  // A lookup that can't be stopped still writes to its request.
  if (error == EAI_INPROGRESS) request.release();
  if (error != 0) return false;
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> found(lookup->ar_result, freeaddrinfo);
  const auto* first = reinterpret_cast<const sockaddr_in*>(found->ai_addr);
  return inet_ntop(AF_INET, &first->sin_addr, address, INET_ADDRSTRLEN);
}

bool mdNetworkCanConnect(const char* address, u16 port, i32 milliseconds) {
  sockaddr_in server{};
  server.sin_family = AF_INET;
  server.sin_port = htons(port);
  if (inet_pton(AF_INET, address, &server.sin_addr) != 1) return false;
  const int connection = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  if (connection < 0) return false;
  bool connected = connect(connection, reinterpret_cast<sockaddr*>(&server), sizeof server) == 0;
  if (!connected && errno == EINPROGRESS) {
    pollfd writable{connection, POLLOUT, 0};
    int error = 0;
    socklen_t size = sizeof error;
    connected = poll(&writable, 1, milliseconds) == 1 &&
                getsockopt(connection, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
  }
  close(connection);
  return connected;
}

// --- windows ---

bool mdGetSystemHighlightColor(_t_PDColorValueRec* colour, bool white) {
  constexpr QSFixed kOne = 0x10000;
  *colour = white ? _t_PDColorValueRec{1, {kOne, kOne, kOne, 0}} : _t_PDColorValueRec{1, {}};
  return true;
}

void* mdInitUtils() {
  if (!gRootWidget && desktop())
    gRootWidget = desktop()->newRootWindow(std::getenv("QUEN_PLUGIN_PARENTLESS_ROOT") != nullptr);
  return gRootWidget;
}

void* gtk_widget_get_xdisplay(void* widget) {
  return widget && desktop() ? desktop()->xdisplay(widget) : nullptr;
}

unsigned long gtk_widget_get_xwindow(void* widget) {
  return widget && desktop() ? desktop()->xwindow(widget) : 0;
}

void* gtk_widget_get_xscreen(void* widget) {
  return widget && desktop() ? desktop()->xscreen(widget) : nullptr;
}
