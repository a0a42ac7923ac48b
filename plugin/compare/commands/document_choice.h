// One side of the compare dialog: a popup of documents, and one of the chosen document's revisions.
#pragma once

#include <memory>
#include <vector>

#include "plugin/foundation/text/text.h"
#include "plugin/ui/framework/suite_calls.h"

class CVeraneDocument;

// Lives no longer than its items, and holds the documents that it lists open.
class DocumentChoice {
 public:
  // Lists the documents that have a window, and behind them an entry that stands for none. The one with the
  // title is chosen, else the entry at the index, else the first.
  DocumentChoice(IKDMItem documents, IKDMItem revisions, i32 index, const CQSText& title);

  // The next document that has the same title, if there is one.
  void chooseNamesake();
  // Asks for a file, and chooses it if it can be opened.
  void ChooseFileButton();
  // For the document that is chosen now: one entry for each signature. The current version is chosen.
  void BuildRevisionMenu();

  // Null for none.
  CVeraneDocument* GetSelectedDoc() const;
  // As people count them; CVeraneCompareParams::kAsItIs for the document itself.
  i32 GetSelectedRev() const;
  CQSText title() const;
  // No text when there is no choice of revisions.
  CQSText revisionText() const;
  bool isSameAs(const DocumentChoice& other) const;

 private:
  struct Close {
    void operator()(_t_PDDoc* document) const;
  };
  using Reference = std::unique_ptr<_t_PDDoc, Close>;

  void BuildDocsMenu();
  void addDocument(Reference document, const CQSText& title, bool select);
  void addRevision(const CQSText& text, i32 revision);

  const IKDMItem m_documents, m_revisions;
  std::vector<Reference> m_held;
  // By entry. Numbers, as a signature's object may not last as long as the dialog.
  std::vector<i32> m_revisionNumbers;
};
