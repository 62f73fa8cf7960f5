#pragma once

class QTextDocument;
class RtfTarget;

// Hands the paragraphs of an edited document to a target, from PreProcess to PostProcess. The
// paragraph marks go out as ready RTF, the characters escaped for it.
void ExportDocument(const QTextDocument &document, RtfTarget *target);
