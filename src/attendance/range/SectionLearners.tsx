/*
 * Draws a section as a grid with one row per learner: name, LRN, a cell for each date, then the
 * sums. The column widths, the head and each row are built from the same dates and the same narrow
 * flag, so they must change together. A date in the head opens that day, while a name or a day
 * cell in a row opens the learner.
 */
import { dateLabel, monthDayLabel } from '@/app/dates/calendarDates';
import { Grid } from '@/app/ui/grid/Grid';
import { GridCell, GridRow } from '@/app/ui/grid/GridRow';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { NameButton } from '@/app/ui/NameButton';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { learnerSortName } from '@/papers/learnerOrder';
import type { AttendanceRange, RangeLearner, RangeRecord } from '../api';
import { palcMarks } from '../marks';

import { letterOf, lettersOf, periodTimes, periodTitle } from './markTexts';
import { unmarkedIn } from './rangeCounts';
import '../marks.css';
import './SectionLearners.css';

type Props = {
  data: AttendanceRange;
  onOpenLearner: (learner: RangeLearner, date?: string) => void;
  onSelectDate: (date: string) => void;
};

/**
 * The order of the sum columns. The rows draw the PALC marks and then the unmarked count, so the
 * extra entry has to stay last.
 */
const sums = [...palcMarks, ['unmarked', '–', 'Unmarked periods']] as const;

/** Every learner of a section in one low row, with the marks of each date and their sums. */
export function SectionLearners({ data, onOpenLearner, onSelectDate }: Props) {
  // Narrow screens lose the LRN column and the photos. With four dates that makes 1 + 4 + 5 = 10
  // columns instead of 11, and the widths, head and rows all have to leave out the same one.
  const narrow = useMediaQuery('tablet');
  return (
    <Grid
      label="Attendance by learner"
      isEmpty={data.students.length === 0}
      className={`section-learners ${data.dates.length > 7 ? 'section-learners--month' : ''}`}
      columns={[
        { width: narrow ? 7.5 : 15, grows: true },
        ...(narrow ? [] : [{ width: 7.5 }]),
        ...data.dates.map(() => ({ width: 3.5 })),
        ...sums.map(() => ({ width: 2.5 })),
      ]}
      head={
        <GridRow>
          <GridCell kind="head" pin="start">
            Learner
          </GridCell>
          {!narrow && <GridCell kind="head">LRN</GridCell>}
          {data.dates.map((date) => (
            <GridCell key={date} kind="head">
              <button type="button" className="section-learners__date" onClick={() => onSelectDate(date)}>
                {monthDayLabel(date)}
              </button>
            </GridCell>
          ))}
          {sums.map(([mark, letter, label]) => (
            <GridCell key={mark} kind="head" title={label} aria-label={label}>
              {letter}
            </GridCell>
          ))}
        </GridRow>
      }
    >
      {data.students.map((learner) => (
        <LearnerRow
          key={learner.id}
          learner={learner}
          dates={data.dates}
          narrow={narrow}
          onOpenLearner={onOpenLearner}
        />
      ))}
    </Grid>
  );
}

type RowProps = Pick<Props, 'onOpenLearner'> & { learner: RangeLearner; dates: string[]; narrow: boolean };

function LearnerRow({ learner, dates, narrow, onOpenLearner }: RowProps) {
  // Keyed by date because the cells follow the dates of the range, and a learner may have no
  // record for some of them.
  const records = new Map(learner.records.map((record) => [record.date, record]));
  const name = learnerSortName(learner);
  // The summary's count wins, even when it is 0; the records are counted only if the summary has
  // none.
  const unmarked = learner.summary?.unmarked ?? unmarkedIn(learner.records);
  return (
    <GridRow>
      <GridCell kind="name">
        <NameButton data-cell="name" tabIndex={-1} onClick={() => onOpenLearner(learner)}>
          {!narrow && (
            <LearnerPhoto studentId={learner.id} ready={learner.profile_photo_ready !== false} name={name} />
          )}
          <strong>{name}</strong>
        </NameButton>
      </GridCell>
      {!narrow && <GridCell>{learner.lrn}</GridCell>}
      {dates.map((date) => {
        const record = records.get(date);
        // An excluded date is styled as such even if it has a record, and its button is disabled.
        const excluded = learner.excluded_dates?.includes(date);
        // The aria-label replaces the letters as the button's accessible name, so it repeats them
        // after the name and date. A tabIndex of -1 keeps the many buttons out of the Tab order.
        return (
          <GridCell
            key={date}
            className="section-learners__day"
            data-mark={excluded ? 'excluded' : record?.status}
          >
            <button
              type="button"
              data-cell={date}
              tabIndex={-1}
              disabled={excluded}
              aria-label={`${name}, ${monthDayLabel(date)}: ${lettersOf(record)}`}
              title={`Open ${name}'s attendance details for ${dateLabel(date)}`}
              onClick={() => onOpenLearner(learner, date)}
            >
              <Letters record={record} />
            </button>
          </GridCell>
        );
      })}
      {palcMarks.map(([mark]) => (
        <GridCell key={mark}>{learner.summary?.[mark] ?? 0}</GridCell>
      ))}
      <GridCell>{unmarked}</GridCell>
    </GridRow>
  );
}

/**
 * Gives one letter per period, or the letter of the day status if there are no periods. The space
 * after each letter keeps them apart: a present and a late period read "P L".
 */
function Letters({ record }: { record: RangeRecord | undefined }) {
  const periods = record?.periods ?? [];
  if (periods.length === 0) return letterOf(record?.status);
  return periods.map((period) => (
    <span key={period.id} data-mark={period.status} title={periodTitle(period, periodTimes(period))}>
      {`${letterOf(period.status)} `}
    </span>
  ));
}
