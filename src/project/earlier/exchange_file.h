#pragma once

class JOV_Path;
class JOV_VektPage;

/// Writes a document's page for the companion program, which reads projects of version 2: all that
/// would be cut, as one plain shape in a layer each. False when the file can't be written; the one
/// that was there is whole then.
bool WriteExchangeFile(JOV_VektPage& page, const JOV_Path& path);
