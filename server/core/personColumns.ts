/*
 * Supplies the name columns for a table of people and the functions that their SQL calls. A write
 * gives the four parts; SQLite then derives list_name and spoken_name from them, and sort_name and
 * search_text from list_name. A connection must have these functions registered as deterministic,
 * since SQLite accepts no others in generated columns.
 */
import { directoryPersonName, nameOrder, type PersonName, spokenName } from '../../src/app/personNames.ts';
import { finderOf, plainText } from '../../src/app/textSearch.ts';

/**
 * Keep this order the same as the parameters in formOf: SQL hands them over by position.
 */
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
  sort_name: nameOrder,
  plain_text: (text: string | null) => plainText(text ?? ''),
  // SQLite has no boolean type, so a match is 1.
  holds_words: (text: string, search: string) => (finderOf(search)(text) ? 1 : 0),
};

/** The name of a person in a table: its parts, and what is made of them whenever they change. */
export const personColumns = `
  firstname TEXT NOT NULL,
  middlename TEXT,
  lastname TEXT NOT NULL,
  suffix TEXT,
  list_name TEXT GENERATED ALWAYS AS (list_name(${parts})) STORED,
  spoken_name TEXT GENERATED ALWAYS AS (spoken_name(${parts})) STORED,
  -- Lists are in this order: "dela Cruz" stands beside "Dela Cruz", and "Ibañez" before "Ibarra",
  -- and "D’Angelo" beside "D'Angelo".
  sort_name TEXT GENERATED ALWAYS AS (sort_name(list_name)) STORED,
  -- What a search looks through: "De la Cruz" as "dela cruz".
  search_text TEXT GENERATED ALWAYS AS (plain_text(list_name)) STORED`;
