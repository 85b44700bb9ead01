/*
 * Keeps what is typed as a draft and hands it over when the form is submitted.
 */
import { useEffect, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { SearchBox } from '@/app/ui/SearchBox';
import './FamilySearch.css';

type Props = { query: string; onSearch: (text: string) => void };

/** Typing asks for nothing: the school's families are searched once the name is written. */
export function FamilySearch({ query, onSearch }: Props) {
  const [draft, setDraft] = useState(query);
  // Follows a query that changes from outside, as with Back; otherwise the field would keep the
  // old name.
  useEffect(() => setDraft(query), [query]);
  return (
    <form
      className="family-search"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        onSearch(draft);
      }}
    >
      <SearchBox label="Parent or learner name" submits maxLength={120} value={draft} onChange={setDraft} />
      <Button type="submit">Search</Button>
    </form>
  );
}
