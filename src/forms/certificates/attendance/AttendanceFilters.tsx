/*
 * Draws the toolbar that narrows the register by term and, for managers, by section, search text
 * and status. Each field sends just its own part to `page.change`, and the values shown come back
 * from `page.filters`, so no state is kept here. The fields are disabled while an operation runs.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { TextField } from '@/app/ui/TextField';
import { Toolbar } from '@/app/ui/Toolbar';
import { statusChoices } from './rowStatus';
import { type AttendanceCertificates, terms } from './useAttendanceCertificates';

type Props = { page: AttendanceCertificates; sections: readonly { id: number; name: string }[] | null };

/** Chooses whose certificates are listed. A family has a few of its own, for each term. */
export function AttendanceFilters({ page, sections }: Props) {
  const { filters, change } = page;
  const busy = page.running !== null;
  const termChoice = (
    <ChoiceField
      label="Certificate term"
      choices={terms.map((term) => ({ value: term, label: `Term ${term}` }))}
      value={filters.term}
      disabled={busy}
      onChange={(term) => change({ term })}
    />
  );
  // Null means the family view, which gets the term choice alone. An empty array is different: a
  // manager without sections still gets the full toolbar.
  if (!sections) return <Toolbar>{termChoice}</Toolbar>;
  // Filter values are strings and section ids are numbers, so id 12 has to be compared as "12".
  // The blank value matches no section, and the summary falls back to "All authorized sections".
  const section = sections.find(({ id }) => String(id) === filters.section_id);
  return (
    <Toolbar summary={[`Term ${filters.term}`, section?.name ?? 'All authorized sections'].join(' · ')}>
      {termChoice}
      <ChoiceField
        label="Section"
        blank="All authorized sections"
        choices={sections.map(({ id, name }) => ({ value: String(id), label: name }))}
        value={filters.section_id}
        disabled={busy}
        onChange={(section_id) => change({ section_id })}
      />
      <TextField
        label="Search learners"
        type="search"
        placeholder="Name, LRN, or section"
        value={filters.search}
        disabled={busy}
        onChange={(search) => change({ search })}
      />
      <ChoiceField
        label="Certificates"
        choices={statusChoices}
        value={filters.status}
        disabled={busy}
        onChange={(status) => change({ status })}
      />
    </Toolbar>
  );
}
