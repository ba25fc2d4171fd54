#pragma once

#include <functional>
#include <memory>

#include "foundation/string.h"

class JOV_Dialog;
class JOV_GfxContext2d;
class JOVNS_Printer_Impl;

/// The page to print on, as the user has set it up for this program; other programs keep the
/// printer and the paper that they have. The lengths are what placing registration marks needs.
class JOV_Printer {
 public:
  enum Orientation { kPortrait = 0, kLandscape = 1 };

  struct Geometry {
    double dResolutionX = 300;  // dots per inch
    double dResolutionY = 300;
    double dWidth = 1;  // in inches, as all that follows; of the paper as it is turned
    double dHeight = 1;
    double dMarginLeft = 0;  // what stays unprinted
    double dMarginTop = 0;
    double dMarginRight = 0;
    double dMarginBottom = 0;
    Orientation nOrientation = kPortrait;
    std::string sPaperName;  // in the desktop's words
  };

  JOV_Printer();
  ~JOV_Printer();

  const Geometry& GetGeometry() const { return m_Geometry; }
  /// Empty when no printer is set up.
  const JOV_String& GetName() const { return m_strName; }

  /// Lets the user choose paper, margins and orientation. A cancel changes nothing.
  void PageSetup(JOV_Dialog* owner, bool bMillimeters);

  /// Asks where and how to print, with a pane of the program's own options among the desktop's.
  /// What the user has chosen is the page from then on. False for a cancel.
  bool RunPrintDialog(JOV_Dialog* owner, const JOV_String& jobName, JOV_Dialog& options,
                      bool bMillimeters);
  /// After that, from any thread: prints one sheet as a picture, unscaled. `draw` is called for
  /// strip after strip, with so many units to the inch from the sheet's top left corner on.
  /// False unless the whole job was handed over; `refusal` is what the print queue has said to it.
  bool PrintSheet(double unitsPerInch, const std::function<void(JOV_GfxContext2d&)>& draw,
                  JOV_String& refusal);

  /// Takes over the desktop's printer and its usual paper. False, changing nothing, when there is
  /// no printer.
  bool LoadDefaultPrinter();
  /// Unless a paper is known already: the one that Page Setup would start with, printer or not.
  void EnsurePaper();

  /// For the print dialog: gives a QPrinter this page and takes back the user's.
  JOVNS_Printer_Impl& GetImpl() const { return *m_pImpl; }
  void Refresh();

 private:
  std::unique_ptr<JOVNS_Printer_Impl> m_pImpl;
  Geometry m_Geometry;
  JOV_String m_strName;
};
