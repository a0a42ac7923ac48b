/*
 * Gathers what a signature is to say from a script's object or from a cabinet. Two small readers
 * offer the same calls, so that one template can work with either. It first refuses unknown
 * entries, then takes each text from the reader or else from the settings, and last the date or
 * else the present time. Dates given as numbers and as texts both end in parseDate, and one that
 * can't be read is thrown as a Refusal.
 */
#include "handler/statement.h"

#include <algorithm>
#include <cstdio>
#include <optional>
#include <string_view>

#include "handler/host_values.h"
#include "handler/refusal.h"
#include "host/api/script.h"
#include "host/api/signing.h"

namespace {

constexpr char kNoDate[] = "The date to sign with is none.";

Date parseDate(const char* text) {
  Date date(hostQSExtra_DateNew());
  try {
    hostQSExtra_DateSetFromString(date.get(), text, 1);
  } catch (const HostError&) {
    throw Refusal{kNoDate};
  }
  return date;
}

// A script's date counts milliseconds since 1970.
Date dateOf(double milliseconds) {
  constexpr double kYear10000 = 253402300800000;
  // Written as a negation so that NaN is refused too. The upper limit keeps the year at four
  // digits.
  if (!(milliseconds >= 0 && milliseconds < kYear10000)) throw Refusal{kNoDate};
  // Drops the fraction of a second: 1700000000999 becomes 1700000000.
  return parseDate(pdfDate(static_cast<std::time_t>(milliseconds / 1000)).c_str());
}

// The certification level is the plug-in's.
constexpr std::string_view kEntries[] = {"name", "reason", "location", "contactInfo", "date", "mdp"};

// For enumerations: ends them at a name that says nothing here, and notes it.
template <class Container, class Value>
HostBool noteStranger(Container, const char* name, Value, void* stranger) {
  const bool isKnown = std::ranges::find(kEntries, name) != std::end(kEntries);
  if (!isKnown) *static_cast<std::string*>(stranger) = name;
  return isKnown;
}

// The script's object, if there is one, readable while this lives.
class ScriptInfo {
 public:
  // The context stays entered until the destructor runs, also when a Refusal is thrown meanwhile.
  // Without an object nothing is entered, and the reading calls find nothing.
  explicit ScriptInfo(_s_JVObjectRec* object) : m_object(object) {
    if (!object) return;
    m_context = hostJV_ObjectGetContext(object);
    hostJV_ContextEnter(m_context);
  }
  // A copy would leave the context a second time.
  ScriptInfo(const ScriptInfo&) = delete;
  ~ScriptInfo() {
    if (m_context) hostJV_ContextLeave(m_context);
  }

  // Nothing when the entry is missing. An empty string counts as given, and so keeps read from
  // turning to the setting.
  std::optional<std::string> text(const char* name) const {
    _s_JVValRec* const value = get(name);
    if (!value) return {};
    const char* const words = hostJV_ValGetString(value, 1);
    return words ? words : "";
  }
  // Null when there is none.
  Date date() const {
    _s_JVValRec* const value = get("date");
    if (!value) return nullptr;
    if (!isDate(value)) throw Refusal{kNoDate};
    return dateOf(hostJV_ValGetDouble(value));
  }
  std::string stranger() const {
    std::string name;
    if (m_object) hostJV_ObjectEnum(m_object, noteStranger<_s_JVObjectRec*, _s_JVValRec*>, &name);
    return name;
  }

 private:
  // Missing, undefined and null entries all come out as null, so callers need one test only.
  _s_JVValRec* get(const char* name) const {
    if (!m_object) return nullptr;
    _s_JVValRec* const value = hostJV_ValCreate(m_context, 1);
    if (!hostJV_ObjectGet(m_object, hostJV_ValCreateString(m_context, 1, name), value)) return nullptr;
    const i32 type = hostJV_ValGetType(value);
    return type == kJVUndefined || type == kJVNull ? nullptr : value;
  }

  // "", [] and false would count as the beginning of 1970.
  static bool isDate(_s_JVValRec* value) {
    // A number passes as it is; of objects, only those of the class Date do.
    if (hostJV_ValGetType(value) != kJVObject) return hostJV_ValGetType(value) == kJVNumber;
    return std::string_view(hostJV_ObjectGetClassName(hostJV_ValGetObject(value, 1))) == "Date";
  }

  _s_JVObjectRec* m_object;
  _s_JVContextRec* m_context = nullptr;
};

// What a script gave, as the plug-in hands it on: dates are texts too.
class CabinetInfo {
 public:
  explicit CabinetInfo(_t_QSCabinet* cabinet) : m_cabinet(cabinet) {}

  std::optional<std::string> text(const char* name) const {
    if (isNumber(name)) {
      char digits[32];
      // Fifteen digits hide the rounding of binary fractions: the sum of 0.1 and 0.2 is written as
      // 0.3, and 42 as 42.
      std::snprintf(digits, sizeof digits, "%.15g", number(name));
      return digits;
    }
    const _t_QSTextRec* const text = m_cabinet ? hostQSExtra_CabGetText(m_cabinet, name) : nullptr;
    if (!text) return {};
    return hostQSExtra_TextGetEncoded(text, kPlatformEncoding);
  }
  Date date() const {
    // Has to come before text(), which would turn the milliseconds into digits for parseDate.
    if (isNumber("date")) return dateOf(number("date"));
    const std::optional<std::string> date = text("date");
    return date ? parseDate(date->c_str()) : nullptr;
  }
  std::string stranger() const {
    std::string name;
    if (m_cabinet) hostQSExtra_CabEnum(m_cabinet, noteStranger<_t_QSCabinet*, i16>, &name);
    return name;
  }

 private:
  bool isNumber(const char* name) const {
    return m_cabinet && hostQSExtra_CabGetType(m_cabinet, name) == kCabDouble;
  }
  // Only for entries that isNumber has accepted, since the cabinet isn't tested for null here.
  double number(const char* name) const { return hostQSExtra_CabGetDouble(m_cabinet, name, 0); }

  _t_QSCabinet* m_cabinet;
};

// What is signed can't be said later.
template <class Info>
void requireKnownEntries(const Info& info) {
  const std::string stranger = info.stranger();
  if (stranger.empty()) return;
  std::string known;
  for (const std::string_view entry : kEntries) known.append(known.empty() ? "" : ", ").append(entry);
  throw Refusal{"oInfo takes no " + stranger + ", only " + known + "."};
}

template <class Info>
Statement read(const Info& info) {
  requireKnownEntries(info);
  const auto text = [&](const char* name, const char* setting) -> std::string {
    if (std::optional<std::string> given = info.text(name)) return *given;
    // Without a setting, as for contactInfo, a text that wasn't given stays empty.
    const char* const words = setting ? hostCore_GetConfiguration(atom(setting)) : nullptr;
    return words ? words : "";
  };
  Statement statement{.name = text("name", kSigningName),
                      .reason = text("reason", kSigningReason),
                      .location = text("location", kSigningLocation),
                      .contact = text("contactInfo", nullptr)};
  Date date = info.date();
  if (!date) {
    date.reset(hostQSExtra_DateNew());
    hostQSExtra_DateSetToCurrentLocalTime(date.get());
  }
  // The string takes its copy before the Block ends with this statement.
  statement.date = Block(hostQSExtra_DateGetTimeString(date.get(), 1)).get();
  statement.shownDate = Block(hostQSExtra_DateGetTimeString(date.get(), 2)).get();
  return statement;
}

}  // namespace

Statement readStatement(_s_JVObjectRec* info) { return read(ScriptInfo(info)); }
Statement readStatement(_t_QSCabinet* info) { return read(CabinetInfo(info)); }
