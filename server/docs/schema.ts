/**
 * Defines the table of issuances, in which two timestamps take a document from waiting to listed
 * and from unopened to searchable; a source_url may be missing but not occur twice.
 */
export const docsSchema = `
-- What the department and the division have published. They issue for all schools alike.
CREATE TABLE issuances (
  id INTEGER PRIMARY KEY,
  type TEXT NOT NULL,
  source TEXT NOT NULL,
  title TEXT NOT NULL,
  description TEXT,
  -- In the school's time, with its offset.
  issued_at TEXT,
  source_url TEXT UNIQUE,
  document_text TEXT NOT NULL,
  -- Null until the next synchronization finds it at its source.
  collected_at TEXT,
  -- Null until someone has opened the PDF; from then on its text is searched too.
  cached_at TEXT
);
`;
