import { columnsHold } from '../core/wordSearch.ts';

/** In SQL: the accounts `u` whose name or username holds every word of the search. */
export const wordsOfSearch = (search: string) => columnsHold(['u.search_text', 'u.username'], search);
