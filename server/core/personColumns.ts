import { directoryPersonName, type PersonName, spokenName } from '../../src/app/personNames.ts';
import { finderOf, plainText } from '../../src/app/textSearch.ts';

const parts = 'firstname, middlename, lastname, suffix';
type Part = string | null;

const formOf =
  (join: (name: PersonName) => string) =>
  (firstname: Part, middlename: Part, lastname: Part, suffix: Part): string =>
    join({ firstname, middlename, lastname, suffix });

/** What SQL may call. */
export const textFunctions = {
  list_name: formOf(directoryPersonName),
  spoken_name: formOf(spokenName),
  plain_text: (text: string | null) => plainText(text ?? ''),
  holds_words: (text: string, search: string) => (finderOf(search)(text) ? 1 : 0),
};

/**
 * The name of a person in a table: its parts, and what is made of them whenever they change. In lists, "dela Cruz" stands
 * beside "Dela Cruz", not after Z.
 */
export const personColumns = `
  firstname TEXT NOT NULL COLLATE NOCASE,
  middlename TEXT COLLATE NOCASE,
  lastname TEXT NOT NULL COLLATE NOCASE,
  suffix TEXT,
  list_name TEXT COLLATE NOCASE GENERATED ALWAYS AS (list_name(${parts})) STORED,
  spoken_name TEXT GENERATED ALWAYS AS (spoken_name(${parts})) STORED,
  -- What a search looks through.
  search_text TEXT GENERATED ALWAYS AS (plain_text(list_name)) STORED`;
