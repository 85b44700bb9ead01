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
import { counted } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import type { SearchResult } from './api';
import { useGlobalSearch } from './useGlobalSearch';
import './GlobalSearchDialog.css';

/** A page of the user's menu, as the search finds it. */
export type MenuEntry = { id: string; type: 'menu'; title: string; subtitle: string; path: string };

export type SearchScope = { schoolId?: number; schoolYearId?: number; menuEntries: MenuEntry[] };
type Props = SearchScope & { open: boolean; onClose: () => void; onNavigate: (path: string) => void };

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
  return (
    <ModalDialog open={open} size="xl" eyebrow="Nimbra" title="Search Nimbra" onClose={onClose}>
      {open && <OpenSearch {...search} onClose={onClose} />}
    </ModalDialog>
  );
}

function OpenSearch({ onClose, onNavigate, ...scope }: Omit<Props, 'open'>) {
  const [query, setQuery] = useState('');
  const { results, suggestions, error, searching } = useGlobalSearch(query, scope);

  const page = useRef<HTMLFormElement>(null);
  useEffect(() => page.current?.querySelector('input')?.focus(), []);

  function open({ path }: SearchResult) {
    onClose();
    onNavigate(path);
  }

  /** Enter takes the first thing that is shown. */
  function openFirst(event: FormEvent) {
    event.preventDefault();
    if (searching || error) return;
    const [suggestion] = suggestions;
    const [result] = results;
    if (suggestion) setQuery(suggestion.query);
    else if (result) open(result);
  }

  return (
    <form className="global-search" ref={page} onSubmit={openFirst}>
      <h3>Find anything in your Nimbra workspace</h3>
      <p>
        Features, learners, teachers, sections, records, payments, books, and inventory are limited
        automatically to your role and verified school relationships.
      </p>
      <SearchBox
        label="Search features, learners, teachers, sections, records, or books…"
        submits
        value={query}
        onChange={setQuery}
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
        <ul className="global-search__found">
          {suggestions.map((suggestion) => (
            <li key={suggestion.query}>
              <button type="button" onClick={() => setQuery(suggestion.query)}>
                <Search size={20} aria-hidden />
                <strong>{suggestion.label}</strong>
                <small>Search the suggested terms inside your authorized scope</small>
              </button>
            </li>
          ))}
          {results.map((result) => {
            const Icon = icons[result.type] ?? FileText;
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
      )}
    </form>
  );
}
