/*
 * Shows a toolbar that picks the LAC event and, for managers alone, narrows the certificates by
 * text, type and eligibility. It holds no state of its own: values come from the filters of the
 * page, and changes go back through chooseEvent or set, one field at a time. The title of the
 * picked event becomes the summary of the toolbar, with a plain word in its place when no event
 * matches.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { TextField } from '@/app/ui/TextField';
import { Toolbar } from '@/app/ui/Toolbar';
import type { LacRegister } from '../records';
import { eligibilityChoices, typeChoices } from './lacRules';
import type { LacCertificates } from './useLacCertificates';

/** Chooses the event, and which of its certificates are listed. */
export function LacFilters({ page, frame }: { page: LacCertificates; frame: LacRegister }) {
  const { filters, set, manages, register } = page;
  const { events } = frame;
  // An explicit choice wins, then the event of the loaded register, then that of the frame. Ids
  // are turned into text because the choices carry text: an event with id 7 has to be compared as
  // '7'.
  const event = filters.event_id || String(register.data?.event?.id ?? frame.event?.id ?? '');
  // A teacher without events has nothing to choose here. A manager keeps the toolbar for its
  // search and the two other choices.
  if (events.length === 0 && !manages) return null;
  return (
    <Toolbar summary={events.find(({ id }) => String(id) === event)?.title ?? 'Filters'}>
      {events.length > 0 && (
        <ChoiceField
          label="LAC certificate"
          choices={events.map(({ id, title, date }) => ({
            value: String(id),
            label: [title, date, manages && `#${id}`].filter(Boolean).join(' · '),
          }))}
          value={event}
          onChange={page.chooseEvent}
        />
      )}
      {manages && (
        <>
          <TextField
            label="Search participants"
            type="search"
            placeholder="Name, position, or topic"
            value={filters.search}
            onChange={(search) => set({ search })}
          />
          <ChoiceField
            label="Certificate type"
            choices={typeChoices}
            value={filters.type}
            onChange={(type) => set({ type })}
          />
          <ChoiceField
            label="Eligibility"
            choices={eligibilityChoices}
            value={filters.eligibility}
            onChange={(eligibility) => set({ eligibility })}
          />
        </>
      )}
    </Toolbar>
  );
}
