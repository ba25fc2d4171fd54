#pragma once

#include "document/operations/operation.h"

// What is made of settings alone: one shape, to go on top of the page. Lengths are in inches.

struct PUZZLE_SETTINGS {
  double dWidth = 1;
  double dHeight = 1;
  double dCornerRadius = 0;
  int64_t nRows = 2;
  int64_t nColumns = 2;
  double dJitterX = 0.5;  // at 1 a line between pieces moves by up to a tenth of one
  double dJitterY = 0.5;
  uint32_t nSeed = 1;
  bool operator==(const PUZZLE_SETTINGS&) const = default;
};

/// The border from the page's corner on, and an open line between every two rows and columns.
OperationResult GeneratePuzzle(const PUZZLE_SETTINGS& settings);

/// The box of a code's dark parts; the light margin that readers need lies outside.
struct CodeBox {
  double fWidth = 1;
  double fHeight = 1;
  JOV_Point<double> corner;
  bool operator==(const CodeBox&) const = default;
};

struct QR_CONTACT {
  JOV_String strFirstName, strLastName, strTitle, strCompany, strPhone, strHomePhone, strEmail;
  JOV_String strStreet, strCity, strState, strPostalCode, strCountry, strUrl;
  bool operator==(const QR_CONTACT&) const = default;
};

struct QR_CONTENT {
  enum Kind : int { kBizcard, kMecard, kVcard, kEmail, kPosition, kPlain, kSms, kTelephone, kUrl };

  int nKind = kUrl;
  JOV_String strFirst;   // address, latitude, text or number
  JOV_String strSecond;  // message or longitude
  QR_CONTACT contact;
  CodeBox box;

  /// What a reader gets.
  std::string BuildText() const;
  bool operator==(const QR_CONTENT&) const = default;
};

OperationResult GenerateQrCode(const QR_CONTENT& content);

namespace JOV_ZintBarcode {

struct BARCODE_SETTINGS {
  enum Type : int { kCode39, kCode128, kEan, kGs1, kUpcA, kUpcE };

  int nType = kCode128;
  JOV_String strText;
  CodeBox box{1.5, 0.5};
  bool operator==(const BARCODE_SETTINGS&) const = default;
};

OperationResult Generate(const BARCODE_SETTINGS& settings);

}  // namespace JOV_ZintBarcode
