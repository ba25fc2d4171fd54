#pragma once

#include <string>

#include "foundation/string.h"
#include "platform/preferences.h"

class JOV_Color;

/// The program's settings: typed values by key. Make one where settings are read or written and let
/// it go: every other reader sees a change at once, and the file gets it at the end.
///
/// A getter answers false and leaves the output, which thus brings the default, when the key has no
/// value of that kind.
class JOV_Settings {
 public:
  static constexpr char kDomain[] = "com.nimbra.marlune2";

  /// Looks what other running programs have changed.
  explicit JOV_Settings(std::string domain = kDomain);
  ~JOV_Settings() { Close(); }
  JOV_Settings(const JOV_Settings&) = delete;
  JOV_Settings& operator=(const JOV_Settings&) = delete;

  /// Writes what has changed. False when that failed, in which case the next store tries again, and
  /// when nothing has changed.
  bool Close();

  bool Exists(const char* key) const;
  void Remove(const char* key);

  bool GetBool(const char* key, bool& value) const;
  /// The whole numbers. An int is only read from a number that fits.
  bool GetLong(const char* key, long& value) const;
  bool GetInt(const char* key, int& value) const;
  bool GetDouble(const char* key, double& value) const;
  bool GetString(const char* key, JOV_String& value) const;
  bool GetData(const char* key, platform::Bytes& value) const;
  bool GetColor(const char* key, JOV_Color& value) const;

  void SetBool(const char* key, bool value) { Set(key, value); }
  void SetLong(const char* key, long value) { Set(key, int64_t{value}); }
  void SetDouble(const char* key, double value) { Set(key, value); }
  /// False for a text that is not UTF-8.
  bool SetString(const char* key, const JOV_String& value);
  void SetData(const char* key, platform::Bytes value) { Set(key, std::move(value)); }
  void SetColor(const char* key, const JOV_Color& value);

 private:
  void Set(const char* key, platform::PreferenceValue value);

  std::string m_sDomain;
  bool m_bChanged = false;
};
