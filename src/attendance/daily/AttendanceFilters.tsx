import { Field } from '@/app/ui/Field';
import { Select } from '@/app/ui/Select';
import { Toolbar } from '@/app/ui/Toolbar';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { formatTimeRange } from '@/class-record/clockText';
import { periodKeyOf } from '@/class-record/periodKey';
import { DateField } from './DateField';
import type { DailyAttendance } from './dailyAttendance';
import { baseNamesOf, gradesOf, sectionsWithin } from './sectionFilter';

const terms = [1, 2, 3].map((id) => ({ id, label: `Term ${id}`, start: null }));

/** Chooses whose marks are shown, and of which day and period. */
export function AttendanceFilters({ page }: { page: DailyAttendance }) {
  const { selection, options } = page;
  const narrow = useMediaQuery('(max-width: 600px)');
  const section = options.data?.sections.find(({ id }) => id === selection.section);
  const period = selection.view === 'day' && <PeriodField page={page} />;
  if (!narrow) {
    return (
      <Toolbar className="attendance-filters">
        <ScopeFields page={page} />
        {period}
      </Toolbar>
    );
  }
  return (
    <div className="attendance-filters">
      <details>
        <summary>{[section?.name, selection.date].filter(Boolean).join(' · ')}</summary>
        <Toolbar>
          <ScopeFields page={page} />
        </Toolbar>
      </details>
      {period}
    </div>
  );
}

function PeriodField({ page }: { page: DailyAttendance }) {
  const { selection, choose } = page;
  const { schedules = [], selected_schedule } = page.roster.data ?? {};
  return (
    <Field label="Nimbra subject / time slot" className="attendance-filters__period">
      {(id) => (
        <Select
          id={id}
          value={selection.period || periodKeyOf(selected_schedule)}
          onChange={(event) => void choose({ period: event.target.value })}
        >
          <option value="">No scheduled period</option>
          {schedules.map((schedule) => (
            <option key={periodKeyOf(schedule)} value={periodKeyOf(schedule)}>
              {formatTimeRange(schedule.time_start, schedule.time_end)} · {schedule.subject_name}
            </option>
          ))}
        </Select>
      )}
    </Field>
  );
}

function ScopeFields({ page }: { page: DailyAttendance }) {
  const { options, selection, choose, sectionFilter, filterSections, isStaffView, access } = page;
  const sections = options.data?.sections ?? [];
  const offeredTerms = options.data?.terms.length ? options.data.terms : terms;
  const { grade, base } = sectionFilter;

  function chooseTerm(term: number) {
    const start = offeredTerms.find(({ id }) => id === term)?.start?.slice(0, 10);
    void choose({ term, ...(start && { date: start }) });
  }
  const sectionField = (
    label: string,
    offered: typeof sections,
    nameOf: (at: (typeof sections)[0]) => string,
  ) => (
    <Field label={label}>
      {(id) => (
        <Select
          id={id}
          value={selection.section}
          onChange={(event) => void choose({ section: Number(event.target.value) })}
        >
          {offered.map((section) => (
            <option key={section.id} value={section.id}>
              {nameOf(section)}
            </option>
          ))}
        </Select>
      )}
    </Field>
  );

  return (
    <>
      <Field label="Term">
        {(id) => (
          <Select id={id} value={selection.term} onChange={(event) => chooseTerm(Number(event.target.value))}>
            {offeredTerms.map((term) => (
              <option key={term.id} value={term.id}>
                {term.label || `Term ${term.id}`}
              </option>
            ))}
          </Select>
        )}
      </Field>
      {isStaffView && (
        <>
          <Field label="Grade level">
            {(id) => (
              <Select
                id={id}
                value={grade}
                onChange={(event) => void filterSections({ grade: Number(event.target.value), base: '' })}
              >
                <option value={0}>All grades</option>
                {gradesOf(sections).map((level) => (
                  <option key={level} value={level}>
                    Grade {level}
                  </option>
                ))}
              </Select>
            )}
          </Field>
          <Field label="Section">
            {(id) => (
              <Select
                id={id}
                value={base}
                onChange={(event) => void filterSections({ grade, base: event.target.value })}
              >
                <option value="">All sections</option>
                {baseNamesOf(sections, grade).map((name) => (
                  <option key={name}>{name}</option>
                ))}
              </Select>
            )}
          </Field>
          {sectionField('Subsection', sectionsWithin(sections, sectionFilter), ({ name }) => name)}
        </>
      )}
      {access.isFamily &&
        access.linkedStudentCount > 1 &&
        sectionField(
          'Child’s section',
          sections,
          ({ grade_level, name }) => `Grade ${grade_level} · ${name}`,
        )}
      <DateField value={selection.date} onChange={(date) => void choose({ date })} />
    </>
  );
}
