/*
 * Draws the toolbar that decides which attendance is shown: term, section, date and, in the day
 * view, the period. It keeps no state of its own: values come from the page object's selection,
 * and changes go back through choose or filterSections. Families get no summary, staff get the
 * section fields, and a family with several linked students gets a plain list of sections instead.
 */
import { shortDateLabel } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import { formatTimeRange } from '@/app/dates/clockText';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { Toolbar } from '@/app/ui/Toolbar';
import { SectionFields } from '@/directory/SectionFields';
import { periodKeyOf } from '../periodKey';
import type { DailyAttendance } from './dailyAttendance';

/**
 * Stands in when the options bring no terms. With a null start, choosing one of these changes the
 * term and leaves the date alone.
 */
const terms = [1, 2, 3].map((id) => ({ id, label: `Term ${id}`, start: null }));

/** Chooses whose marks are shown, and of which day and period. */
export function AttendanceFilters({ page }: { page: DailyAttendance }) {
  const { selection, options, access } = page;
  const section = options.data?.sections.find(({ id }) => id === selection.section);
  const period = page.roster.data?.selected_schedule;
  // Entries that are undefined or false, such as the period outside the day view, drop out before
  // the rest is joined with dots.
  const chosen = [
    section?.name,
    shortDateLabel(selection.date),
    selection.view === 'day' && period && formatTimeRange(period.time_start, period.time_end),
  ];
  // Behind a fold, nobody finds the way to their other children.
  const summary = access.isFamily ? undefined : chosen.filter(Boolean).join(' · ');
  return (
    <Toolbar className="attendance-filters" summary={summary} many={!access.isFamily}>
      <ScopeFields page={page} />
      {selection.view === 'day' && <PeriodField page={page} />}
    </Toolbar>
  );
}

/**
 * Until a period is chosen by hand, the value is the period that the roster came with. The blank
 * text says Loading only while there is no data at all, so a reload keeps the choices in place.
 */
function PeriodField({ page }: { page: DailyAttendance }) {
  const { selection, choose } = page;
  const { data, loading } = page.roster;
  const { schedules = [], selected_schedule } = data ?? {};
  return (
    <ChoiceField
      label="Nimbra subject / time slot"
      className="attendance-filters__period"
      blank={loading && !data ? 'Loading…' : 'No scheduled period'}
      choices={schedules.map((schedule) => ({
        value: periodKeyOf(schedule),
        label: `${formatTimeRange(schedule.time_start, schedule.time_end)} · ${schedule.subject_name}`,
      }))}
      value={selection.period || periodKeyOf(selected_schedule)}
      onChange={(period) => void choose({ period })}
    />
  );
}

function ScopeFields({ page }: { page: DailyAttendance }) {
  const { options, selection, choose, sectionFilter, filterSections, isStaffView, access } = page;
  const sections = options.data?.sections ?? [];
  // An empty list counts as no list, because its length of 0 is falsy.
  const offeredTerms = options.data?.terms.length ? options.data.terms : terms;
  // Whoever chooses a term moves to its first day, which is not known before.
  const termChoices = options.data ? offeredTerms : [];

  // Moves to the term's first day along with the term. A start such as 2026-08-03T00:00:00 is cut
  // to 2026-08-03, the form the date field takes; without a start, the spread adds nothing and the
  // date stays.
  function chooseTerm(term: number) {
    const start = offeredTerms.find(({ id }) => id === term)?.start?.slice(0, 10);
    void choose({ term, ...(start && { date: start }) });
  }
  return (
    <>
      <ChoiceField
        label="Term"
        blank={options.data ? undefined : 'Loading…'}
        choices={termChoices.map(({ id, label }) => ({ value: String(id), label: label || `Term ${id}` }))}
        value={String(selection.term)}
        onChange={(term) => chooseTerm(Number(term))}
      />
      {isStaffView && (
        <SectionFields
          sections={sections}
          filter={sectionFilter}
          section={selection.section}
          onFilter={(filter) => void filterSections(filter)}
          onSection={(section) => void choose({ section })}
        />
      )}
      {access.isFamily && access.linkedStudentCount > 1 && (
        <ChoiceField
          label="Child’s section"
          choices={sections.map(({ id, grade_level, name }) => ({
            value: String(id),
            label: `Grade ${grade_level} · ${name}`,
          }))}
          value={String(selection.section)}
          onChange={(section) => void choose({ section: Number(section) })}
        />
      )}
      <DateField
        label="Date"
        type="date"
        max={manilaDate()}
        value={selection.date}
        onChange={(date) => void choose({ date })}
      />
    </>
  );
}
