#pragma once

#include <functional>
#include <set>

#include "formats/postscript/dsc.h"

/// Reads the structuring comments of a file that comes in pieces of any size:
///
///     DscScanner scanner;
///     while (ReadSome(piece)) scanner.Feed(piece);
///     const DscParser dsc = scanner.Finish();
class DscScanner {
 public:
  using Text = std::string_view;

  /// What is doubtful, and what kOk makes of it.
  enum Question {
    kRealBoundingBox,    // it is rounded outwards
    kEarlyTrailer,       // it is a part of the page
    kEarlyEnd,           // the file goes on
    kPageInTrailer,      // the trailer was none
    kPageOutOfSequence,  // the comment is passed over
    kWrongPageCount,     // the pages found count
    kEpsWithoutBox,      // it stays an EPS file
    kEpsWithManyPages,   // likewise
    kNoDefaultMedia,     // the first is the default
    kBareAtEnd,          // the rest are only told
    kSecondValue,
    kUnannouncedValue,
    kUnbalancedBlock,
    kSectionInPage,
    kLongLine,
    kDataWithoutCount,
  };
  enum Answer { kOk, kCancel, kStop };
  /// Without it every answer is kCancel.
  std::function<Answer(Question, Text line)> m_OnQuery;
  std::function<void(const std::string&)> m_OnMessage;

  /// The length of the file, which tells whether a trailer comes too early.
  void SetDataLimit(size_t limit) { m_nLimit = limit; }

  enum Code : int { kNoComment, kNotDsc, kUnknown = 100, kVersion = 200 };
  /// An empty piece is the end. Answers kNotDsc for a file without such comments and after kStop,
  /// from then on; else the code of the last comment so far.
  int Feed(Text piece);
  bool IsPastHeader() const { return m_bEnded || m_bStopped || m_nSection > DscParser::kComments; }
  DscParser Finish();

 private:
  struct Comment;
  struct Row;
  static const Row kRows[];

  Answer Ask(Question question, Text line = {});
  void Tell(const std::string& message) const;
  void TellUnknown(Text line) const;

  bool Recognise(bool bAtEnd);
  void ScanLine(Text line, DscRange place);
  bool SkipsData(Text line);
  void ScanComment(Text line, DscRange place);
  bool IsMisplaced(int code, Text line, size_t end);
  void Enter(int section, size_t begin);
  void CheckBlocks();
  void BeginPage(Text line, Text value, size_t begin);
  bool Takes(const Comment& comment);
  std::optional<DscParser::Box> ReadWholeBox(Text value);
  void JoinSections();
  void AddPlatePages();

  DscParser m_dsc;
  std::string m_sHeld;   // what is no whole line yet
  size_t m_nOffset = 0;  // of that
  size_t m_nLimit = Text::npos;
  size_t m_nSkippedTo = 0;
  size_t m_nSkippedLines = 0;
  int m_nDocuments = 0;  // placed in this one, and open
  int m_nLine = 0;
  int m_nCode = kNoComment;
  int m_nSection = DscParser::kComments;
  bool m_bIsSectionOver = false;  // by its own comment
  size_t m_nSetupEnd = 0;         // likewise
  std::string m_sLastKey;
  std::array<int, 4> m_OpenBlocks{};
  std::set<int> m_Given, m_Deferred;  // codes of values, in the header or the page
  size_t m_nListed = 0;               // media that the current comment has described
  bool m_bRecognised = false;
  bool m_bHasLongLine = false;
  bool m_bEnded = false;
  bool m_bStopped = false;
};
