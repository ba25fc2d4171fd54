#pragma once

#include <span>

#include "foundation/cancel.h"
#include "foundation/event.h"
#include "imaging/image.h"

class JOV_XmlNode;
class JOV_XmlWriter;

/// Pixels to pixels. A filter is its settings and a Convert, and keeps nothing between two runs:
///
///     JOV_ImageFilterBrightness fade;
///     fade.m_nContrast = -20;
///     fade.Apply(image);
///
/// Sources have 8 bits (grey), 24 or 32, with straight colours. What is clear in them stays clear.
class JOV_ImageFilter {
 public:
  /// A setting that is saved, that a clone keeps and that has controls in the filter's panel.
  struct Parameter {
    const char* attribute;
    unsigned labelText;
    long JOV_ImageFilter::*member;
    long least, most;
  };

  JOV_ImageFilter(JOV_ImageFilter&&) = default;
  virtual ~JOV_ImageFilter() = default;

  /// Of the same kind and with the same parameters; all other settings are new.
  std::unique_ptr<JOV_ImageFilter> Clone() const;
  const std::string& GetName() const { return m_sName; }
  void SetName(const char* name) { m_sName = name; }

  /// Filters that make greys keep the depth of a destination that has the source's size already;
  /// any other gets the source's. False, leaving it, for an empty source, for settings that mean
  /// nothing and when it was cancelled. The two may be the same picture.
  bool Convert(const JOV_Image& source, JOV_Image& destination) const;
  /// In place. Some filters have a plainer way for this, which they tell.
  virtual bool Apply(JOV_Image& image) const { return Convert(image, image); }

  virtual std::span<const Parameter> GetParameters() const { return {}; }
  /// Takes the nearest value of its range.
  void SetParameter(const Parameter& parameter, long value);
  /// Fired by the setters when a value has changed. Assigning to a member tells nobody.
  JOT_Event<JOV_ImageFilter*> m_evChanged;

  /// One element "filter", with the name and the parameters.
  void WriteXml(JOV_XmlWriter& writer) const;
  /// Parameters that it lacks stay as they are. Nobody is told.
  void ReadXml(const JOV_XmlNode& element);

  /// Asked about once in a row of pixels.
  Cancel m_Cancel;
  bool IsCancelled() const { return m_Cancel.IsCancelled(); }

 protected:
  /// Give it `this`, which tells it the kind to clone.
  template <class Filter>
  JOV_ImageFilter(const Filter*, const char* name)
      : m_sName(name),
        m_pMake([]() -> std::unique_ptr<JOV_ImageFilter> { return std::make_unique<Filter>(); }) {}

  template <class T>
  void Change(T& member, T value) {
    if (std::exchange(member, value) != value) m_evChanged.Fire(this);
  }

  /// Fills the result, which has the source's size and resolution.
  virtual bool Process(const JOV_Image& source, JOV_Image& result) const = 0;
  virtual bool MakesGreys() const { return false; }

 private:
  std::string m_sName;
  std::unique_ptr<JOV_ImageFilter> (*m_pMake)();
};

/// The mean of red, green and blue for each pixel of a row.
void ReadGreyRow(const JOV_Image& image, long y, uint8_t* greys);
/// One row of the result, with the alpha that the source has there.
void WriteGreyRow(const uint8_t* greys, const JOV_Image& source, long y, JOV_Image& result);

/// Some pixel is more clear than opaque.
bool HasClearPixels(const JOV_Image& image);
/// Gives a 32-bit picture the colours that it shows on white paper. Its alpha stays.
void LayOnWhite(JOV_Image& image);
