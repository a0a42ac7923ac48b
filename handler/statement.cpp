#include "handler/statement.h"

#include "handler/host_values.h"
#include "handler/refusal.h"
#include "host/api/script.h"
#include "host/api/signing.h"

namespace {

// The script's object, if there is one, readable while this lives.
class Info {
 public:
  explicit Info(_s_JVObjectRec* object) : m_object(object) {
    if (!object) return;
    m_context = hostJV_ObjectGetContext(object);
    hostJV_ContextEnter(m_context);
  }
  Info(const Info&) = delete;
  ~Info() {
    if (m_context) hostJV_ContextLeave(m_context);
  }

  // Null when it isn't given.
  _s_JVValRec* get(const char* name) const {
    if (!m_object) return nullptr;
    _s_JVValRec* const value = hostJV_ValCreate(m_context, 1);
    if (!hostJV_ObjectGet(m_object, hostJV_ValCreateString(m_context, 1, name), value)) return nullptr;
    const i32 type = hostJV_ValGetType(value);
    return type == kJVUndefined || type == kJVNull ? nullptr : value;
  }
  std::string text(const char* name, const char* setting) const {
    const char* words = nullptr;
    if (_s_JVValRec* value = get(name))
      words = hostJV_ValGetString(value, 1);
    else if (setting)
      words = hostCore_GetConfiguration(atom(setting));
    return words ? words : "";
  }

 private:
  _s_JVObjectRec* m_object;
  _s_JVContextRec* m_context = nullptr;
};

// A script's date counts milliseconds since 1970.
Date dateOf(double milliseconds) {
  constexpr double kYear10000 = 253402300800000;
  if (!(milliseconds >= 0 && milliseconds < kYear10000)) throw Refusal{"The date to sign with is none."};
  Date date(hostQSExtra_DateNew());
  hostQSExtra_DateSetFromString(date.get(), pdfDate(static_cast<std::time_t>(milliseconds / 1000)).c_str(),
                                1);
  return date;
}

}  // namespace

Statement readStatement(_s_JVObjectRec* object) {
  const Info info(object);
  Statement statement{.name = info.text("name", kSigningName),
                      .reason = info.text("reason", kSigningReason),
                      .location = info.text("location", kSigningLocation),
                      .contact = info.text("contactInfo", nullptr)};
  Date date(hostQSExtra_DateNew());
  hostQSExtra_DateSetToCurrentLocalTime(date.get());
  if (_s_JVValRec* given = info.get("date")) date = dateOf(hostJV_ValGetDouble(given));
  statement.date = Block(hostQSExtra_DateGetTimeString(date.get(), 1)).get();
  statement.shownDate = Block(hostQSExtra_DateGetTimeString(date.get(), 2)).get();
  return statement;
}
