#pragma once

#include <string_view>

#include "document/operations/operation.h"
#include "formats/import_result.h"

class ObjectBuilder;

enum ImportFlags : unsigned {
  kKeepCoordinates = 0x8,  // the result is not moved to the origin
  kSvgAt72 = 0x20,         // user units to the inch, whatever the options say
  kSvgAt96 = 0x40,
  kWithoutPictures = 0x80,  // for a quick look
  kAsPicture = 0x100,       // a page of a PDF file, as it is printed
  kKeepPicture = 0x1000,    // a picture comes with its outline, to print and cut
  /// What reaches beyond the file's page is hidden, as viewers do. Not for designs: it would still
  /// be cut.
  kClipToPage = 0x2000,
};

struct ImportOptions {
  unsigned flags = 0;
  int page = 0;
  double svgResolution = 72;  // user units to the inch
  /// Of the file; what it links to has to lie at or below. Without one, links are not followed.
  JOV_Path folder;
  Cancel cancel;
  JOV_Path file;  // that the bytes are from, if any
};

/// Turns a file into objects. A format overrides Read and has a row in the table of formats
/// (formats/format_table.h). Imports run on workers: a reader keeps nothing in globals and writes
/// no file. It runs within a budget (foundation/limits.h), which may end it anywhere.
class JOV_VektObjectImporter {
 public:
  virtual ~JOV_VektObjectImporter() = default;

  /// The result is named after the file and remembers it.
  ImportResult Import(const JOV_Path& path, ImportOptions options = {});
  ImportResult ImportPage(const JOV_Path& path, int page, ImportOptions options = {});
  /// Bytes from memory, or those of a file that has been read already.
  ImportResult ImportBuffer(std::string_view bytes, ImportOptions options = {},
                            const JOV_Path& path = {});
  /// The file is of this format and undamaged.
  bool Probe(const JOV_Path& path);
  /// For formats with pages; 0 for a file that can't be read.
  int GetPageCount(std::string_view bytes, const Cancel& cancel = {});

  /// Children whose box lies in another's become paths of that one, the earlier of two equal ones;
  /// pictures and groups are left alone. False for null.
  static bool MergeNested(JOV_VektObject* group);

 protected:
  enum Habits : unsigned {
    kStaysInPlace = 0x1,  // the file's coordinates are kept
    kSingleAlone = 0x2,   // a single object comes without a layer around it
    kShortName = 0x4,     // the result is named without the file's extension
    kOwnName = 0x8,       // a name that the reader has given to the builder's top stays
    kIsArtwork = 0x10,    // painted for the eye, not for a blade: see ObjectBuilder::ReviewCuts
    kIsPicture = 0x20,    // which a few bytes may hold as well as many
  };
  explicit JOV_VektObjectImporter(unsigned habits = 0) : m_nHabits(habits) {}

  /// Draws the file into the builder. A failure throws away what was drawn; to keep what came
  /// before some damage, note the gap and answer kNone. Whatever is skipped, can't be decoded or
  /// gets a stand-in is noted as a gap too, unless no viewer would show it either.
  virtual ImportFailure Read(std::string_view bytes, const ImportOptions& options,
                             ObjectBuilder& builder) = 0;
  virtual int CountPages(std::string_view bytes) { return 1; }

 private:
  unsigned m_nHabits;
};
