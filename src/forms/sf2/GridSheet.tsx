/*
 * Draws one sheet of the monthly attendance form: letterhead, facts about school and section, the
 * legend of icons and the grid of days. The class may be spread over several sheets. Groups,
 * numbers and totals are worked out from the whole class, while the rows are limited to the
 * learners listed for this sheet. The list of weekdays is shared by the heads, the learners' rows
 * and the totals, which keeps their cells in line.
 */
import type { CSSProperties } from 'react';
import { longDateLabel } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import { orDash } from '@/papers/orDash';
import { paperSettings } from '@/papers/paperSettings';
import { LearnerGroup, MetaTable } from '@/papers/pieces';
import type { Sf2Date, Sf2Learner, Sf2Report } from '../api';
import { HoverGuide } from '../kit/HoverGuide';
import { moveByKey } from '../kit/moveByKey';
import { dayAbsenceTotal, halfDayLabel, monthTotals } from './dayStatus';
import { LearnerRow } from './LearnerRow';
import { LearnerTagIcons } from './LearnerTagIcons';
import { learnerGroups } from './learnerGroups';
import { sf2LearnerTags } from './learnerTags';
import { sf2MonthName } from './monthName';
import { openDaysText } from './openDays';
import { Sf2Letterhead } from './Sf2Letterhead';
import type { SheetProps } from './sheetActions';
import { termText } from './termText';

function DayHead({ day }: { day: Sf2Date }) {
  const half = halfDayLabel(day);
  // Empty parts are dropped before joining, so no separator is left dangling; with neither an
  // event nor a half day the result is empty and the fallback title is used.
  const title = [day.event_title, half && `${half} classes only`].filter(Boolean).join(' · ');
  return (
    <th
      scope="col"
      className={day.is_class_day ? undefined : 'sf2-grid__closed'}
      data-date={day.date}
      data-half={day.class_session || undefined}
      title={title || 'Regular class day'}
    >
      <strong>{day.number}</strong>
      <span>{day.day}</span>
      {half && <span>{half}</span>}
    </th>
  );
}

/**
 * The learners are a whole group or the whole class, including those whose rows stand on other
 * sheets.
 */
type TotalsProps = { label: string; learners: readonly Sf2Learner[]; days: readonly Sf2Date[] };

function TotalsRow({ label, learners, days }: TotalsProps) {
  const { absent, present } = monthTotals(learners);
  // Later days stay blank instead of showing 0 absences. Dates are compared as text, which is
  // right as long as both are written year first with padded numbers: "2026-06-09" comes before
  // "2026-06-10".
  const today = manilaDate();
  // The cells must add up to the columns of the grid: the label spans number and name, then come
  // one cell for each day, the two totals of the month and an empty one under the remarks.
  return (
    <tr className="sf2-grid__totals">
      <th scope="row" colSpan={2}>
        {label} Per Day
      </th>
      {days.map((day) => (
        <td
          key={day.date}
          className={day.is_class_day ? undefined : 'sf2-grid__closed'}
          data-half={day.class_session || undefined}
        >
          {day.is_class_day && day.date <= today && dayAbsenceTotal(learners, day.date)}
        </td>
      ))}
      <td>{absent}</td>
      <td>{present}</td>
      <td />
    </tr>
  );
}

type Props = SheetProps & {
  report: Sf2Report;
  /** The learners of this sheet; the totals stand below the last of the class. */
  listed: readonly Sf2Learner[];
  /**
   * Counted from 0: the last sheet is `pages - 1`.
   */
  page: number;
  pages: number;
};

/** The learners' days of the month. */
export function GridSheet({ report, listed, page, pages, terms, canManageRemarks, open }: Props) {
  const { school, school_year, section, students } = report;
  // Weekends are dropped by the name of the day, whether or not there was class. The column count
  // given to `LearnerGroup` is built on this list: 22 weekdays plus number, name, absent, present
  // and remarks make 27.
  const days = report.dates.filter(({ day }) => day !== 'Sat' && day !== 'Sun');
  // When this text is empty, its entry is left out of the legend.
  const openDays = openDaysText(report);
  // Grouped from all students and not from `listed`, since a learner's number is the position in
  // the whole group: the 31st of a group keeps number 31 on the second sheet.
  const groups = learnerGroups(students);
  // Compares by identity, so `listed` must hold the very objects of `report.students`; copies with
  // the same id would find no place in the grid.
  const isHere = (learner: Sf2Learner) => listed.includes(learner);
  // A group without learners is kept on each sheet, whereas a group with learners appears only on
  // sheets that list at least one of them.
  const here = groups.filter(({ learners }) => learners.length === 0 || learners.some(isHere));
  // The totals cover the class as a whole and would be repeated if each sheet had them.
  const hasTotals = page === pages - 1;
  // Counts a heading for each group here, a row for each listed learner and, on the last sheet, a
  // total for each group plus the combined one. Two groups with 20 listed learners give 2 + 20 on
  // an earlier sheet and 2 + 20 + 3 = 25 on the last. The number reaches the styles as `--rows`,
  // so a new kind of row in the body must be added here too.
  const rowCount = here.length + listed.length + (hasTotals ? groups.length + 1 : 0);
  return (
    <>
      <Sf2Letterhead
        report={report}
        subtitle="Daily Attendance Report of Learners"
        page={page}
        pages={pages}
      />
      <MetaTable
        rows={[
          [
            ['School', orDash(school?.school_name)],
            ['School ID', orDash(school?.school_id)],
            ['Month', sf2MonthName(report.month)],
          ],
          [
            ['District', orDash(school?.district_name)],
            ['Division', paperSettings.divisionName],
            ['School Year', orDash(school_year?.year_label)],
          ],
          [
            ['Grade', orDash(section?.grade_name)],
            ['Section', orDash(section?.section_name)],
            ['Term', termText(report, terms)],
          ],
        ]}
      />
      <ul className="sf2-tags" aria-label="Learner information icon legend">
        <li>
          <strong>Learner information</strong>
        </li>
        {sf2LearnerTags.map(({ key, title }) => (
          <li key={key}>
            <span aria-hidden>
              <LearnerTagIcons tags={{ [key]: true }} />
            </span>{' '}
            {title}
          </li>
        ))}
        <li>Multiple icons can apply to one learner.</li>
        {openDays && (
          <li>
            <span className="sf2-tags__open" /> <strong>{openDays}</strong>
          </li>
        )}
      </ul>
      <HoverGuide columns="date" label={longDateLabel} style={{ '--rows': rowCount } as CSSProperties}>
        <table className="records sf2-grid">
          <colgroup>
            <col style={{ width: 32 }} />
            <col style={{ width: 220 }} />
            {days.map(({ date }) => (
              <col key={date} />
            ))}
            <col style={{ width: 38 }} />
            <col style={{ width: 38 }} />
            <col style={{ width: 170 }} />
          </colgroup>
          <thead>
            <tr>
              <th scope="col" rowSpan={2}>
                No.
              </th>
              <th scope="col" rowSpan={2}>
                Name of Learner
              </th>
              {days.length > 0 && (
                <th scope="colgroup" colSpan={days.length}>
                  Date
                </th>
              )}
              <th scope="colgroup" colSpan={2}>
                Total for the Month
              </th>
              <th scope="col" rowSpan={2}>
                Remarks
              </th>
            </tr>
            <tr>
              {days.map((day) => (
                <DayHead key={day.date} day={day} />
              ))}
              <th scope="col">Absent</th>
              <th scope="col">Present</th>
            </tr>
          </thead>
          <tbody onKeyDown={moveByKey}>
            {here.map(({ label, learners }) => (
              <LearnerGroup
                key={label}
                label={label}
                learners={learners.filter(isHere)}
                columnCount={days.length + 5}
              >
                {(learner) => (
                  <LearnerRow
                    key={learner.id}
                    learner={learner}
                    number={learners.indexOf(learner) + 1}
                    days={days}
                    canManageRemarks={canManageRemarks}
                    open={open}
                  />
                )}
              </LearnerGroup>
            ))}
            {hasTotals && (
              <>
                {groups.map(({ label, learners }) => (
                  <TotalsRow key={label} label={`${label} | TOTAL`} learners={learners} days={days} />
                ))}
                <TotalsRow label="COMBINED TOTAL" learners={students} days={days} />
              </>
            )}
          </tbody>
        </table>
      </HoverGuide>
    </>
  );
}
