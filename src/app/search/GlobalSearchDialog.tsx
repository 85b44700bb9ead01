/*
 * Shows a search dialog over menu pages and school records, and leads to the result that is
 * clicked or taken with Enter. The typed text goes to useGlobalSearch, whose answer decides what
 * is shown: a hint, an error, a waiting notice or the list. Enter is only noted in state; an
 * effect opens the first result once the answer is there, unless the wait has grown too long or
 * the text has changed meanwhile.
 */
import {
  BookOpen,
  CircleDollarSign,
  FileText,
  Grid2x2,
  type LucideIcon,
  Package,
  Repeat,
  Search,
  User,
  Users,
} from 'lucide-react';
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { groupedBy } from '@/app/groupedBy';
import { counted } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { MoreToFind } from '@/app/ui/MoreToFind';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import type { SearchResult } from './api';
import { mostOfKind } from './mostOfKind';
import { useGlobalSearch } from './useGlobalSearch';
import './GlobalSearchDialog.css';

/** A page of the user's menu, as the search finds it. */
export type MenuEntry = { id: string; type: 'menu'; title: string; subtitle: string; path: string };

export type SearchScope = { schoolId?: number; schoolYearId?: number; menuEntries: MenuEntry[] };
type Props = SearchScope & { open: boolean; onClose: () => void; onNavigate: (path: string) => void };

/**
 * Keyed by the type of a result; types not listed here, such as menu pages, get the FileText icon.
 */
const icons: Record<string, LucideIcon> = {
  learner: User,
  teacher: Users,
  section: Grid2x2,
  payment: CircleDollarSign,
  inventory_item: Package,
  borrowing: Repeat,
  library: BookOpen,
};

/** Searches the user's menu and the records of the school. */
export function GlobalSearchDialog({ open, onClose, ...search }: Props) {
  // The inner part is mounted only while the dialog is open, so each opening starts with an empty
  // query and no Enter pending.
  return (
    <ModalDialog open={open} size="xl" eyebrow="Nimbra" title="Search Nimbra" onClose={onClose}>
      {open && <OpenSearch {...search} onClose={onClose} />}
    </ModalDialog>
  );
}

/** Whoever has waited longer has moved on in thought; a page that opens then would surprise them. */
const patience = 3_000;
/**
 * One shared object, so setting it again when it already stands changes no state.
 */
const nothingEntered = { query: '', waits: false };

function OpenSearch({ onClose, onNavigate, ...scope }: Omit<Props, 'open'>) {
  const [query, setQuery] = useState('');
  const [entered, setEntered] = useState(nothingEntered);
  // True while the text in the box is the one that Enter was last pressed for, also after the wait
  // is over. Any further typing makes it false.
  const isComplete = entered.query === query;
  const { results, suggestions, error, searching } = useGlobalSearch(query, isComplete, scope);

  // The menu stands here whole.
  const records = groupedBy(
    results.filter(({ type }) => type !== 'menu'),
    ({ type }) => type,
  );
  // The size of the largest group, since the limit counts for each kind: 8 learners and 3 payments
  // give 8, not 11. The 0 covers an empty list, where Math.max alone would give -Infinity.
  const mostAlike = Math.max(0, ...[...records.values()].map(({ length }) => length));

  const page = useRef<HTMLFormElement>(null);
  useEffect(() => page.current?.querySelector('input')?.focus(), []);

  // Shared by a click on a result and by Enter.
  function open({ path }: SearchResult) {
    onClose();
    onNavigate(path);
  }

  function search(text: string) {
    setQuery(text);
    // Withdraws an earlier Enter, so no page opens for text that has been changed since. A picked
    // suggestion comes through here too, and needs its own Enter or click.
    setEntered(nothingEntered);
  }

  /** Enter takes the first result for what was typed, and waits a moment for it; a suggestion is only a guess. */
  function enter(event: FormEvent) {
    // Otherwise the browser would submit the form itself and load a page.
    event.preventDefault();
    setEntered({ query, waits: true });
  }
  // An error ends the waiting just as an answer does.
  const isPending = searching && !error;
  // Has no dependency list, because `results` and `open` may be new at each render. It therefore
  // runs after every render, and the early return keeps it idle unless Enter is pending.
  useEffect(() => {
    if (!entered.waits) return;
    // Drops only the waiting and keeps the query, so `isComplete` stays true and late results are
    // still listed, but none opens by itself.
    const stopWaiting = () => setEntered({ ...entered, waits: false });
    if (isPending) {
      const timer = setTimeout(stopWaiting, patience);
      // Runs before the next pass of the effect and on unmount, so there is at most one timer, and
      // none after the dialog has closed.
      return () => clearTimeout(timer);
    }
    // Comes before the opening, so the next render doesn't open the result a second time.
    stopWaiting();
    // With no result, or after an error, Enter opens nothing and the panel below tells why.
    if (results[0] && !error) open(results[0]);
  });

  return (
    <form className="global-search" ref={page} onSubmit={enter}>
      <h3>Find anything in your Nimbra workspace</h3>
      <p>
        Features, learners, teachers, sections, records, payments, books, and inventory are limited
        automatically to your role and verified school relationships.
      </p>
      <SearchBox
        label="Search features, learners, teachers, sections, records, or books…"
        submits
        value={query}
        onChange={search}
      />
      <p className="spoken-only" role="status">
        {query.trim() && !searching && !error && results.length > 0 && counted(results.length, 'result')}
      </p>
      {!query.trim() ? (
        <>
          <small>
            Type to search
            <span className="global-search__keys">
              {' '}
              · Ctrl+K opens this from any page, Enter the first result
            </span>
          </small>
          <StatePanel
            type="empty"
            compact
            title="Search by words—even with a small spelling mistake"
            message="Suggestions and matching results will appear here without exposing records outside your role."
          />
        </>
      ) : error ? (
        <StatePanel type="error" compact message={error} />
      ) : searching ? (
        <StatePanel compact title="Searching your authorized scope" />
      ) : (
        <>
          <ul className="global-search__found">
            {suggestions.map((suggestion) => (
              <li key={suggestion.query}>
                <button type="button" onClick={() => search(suggestion.query)}>
                  <Search size={20} aria-hidden />
                  <strong>{suggestion.label}</strong>
                  <small>Search the suggested terms inside your authorized scope</small>
                </button>
              </li>
            ))}
            {results.map((result) => {
              const Icon = icons[result.type] ?? FileText;
              // Path and title together form the key, so results that share a path must differ in
              // title.
              return (
                <li key={`${result.path} ${result.title}`}>
                  <button type="button" onClick={() => open(result)}>
                    <Icon size={20} aria-hidden />
                    <strong>{result.title}</strong>
                    <small>
                      {result.type.replaceAll('_', ' ')} · {result.subtitle || result.path}
                    </small>
                  </button>
                </li>
              );
            })}
            {results.length === 0 && (
              <li>
                <StatePanel type="empty" compact title="No authorized result matches this search." />
              </li>
            )}
          </ul>
          <MoreToFind listed={mostAlike} most={mostOfKind} ofEachKind />
        </>
      )}
    </form>
  );
}
