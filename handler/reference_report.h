// Why the plug-in couldn't make or judge a signature reference, or what it found that isn't allowed.
#pragma once

#include <string>

#include "handler/host_values.h"
#include "host/api/verane.h"

// Passes for the record that the plug-in fills.
class ReferenceReport {
 public:
  operator _t_VRSigRefDictErrParamsRec*() { return &m_record; }

  // What the plug-in wrote. For the answer 0 it is the change that isn't allowed, or nothing.
  std::string text() const { return hostQSExtra_TextGetEncoded(m_text.get(), kPlatformEncoding); }

  // In words for the user.
  std::string reason() const {
    constexpr i32 kNoXFASupport = 1;
    if (m_record.code == kNoXFASupport) return "It has an XFA form, which this viewer can't read.";
    const std::string reason = text();
    char message[1024];
    const bool isAboutEntries =
        reason == hostQuenSupport_GetErrorString(kErrBadParameter, message, sizeof message);
    return isAboutEntries ? "What they restrict is written in a way that isn't known here." : reason;
  }

 private:
  Text m_text = makeText("");
  _t_VRSigRefDictErrParamsRec m_record{.text = m_text.get()};
};
