/*
 * Draws a section as a plain table with a row per learner, a column per date and a column for each
 * PALC sum. The head and the rows go through the same dates and marks in the same order, which
 * keeps the columns aligned. Date heads open a day; names and day cells open a learner.
 */
import { Table } from '@/app/ui/Table';
import { learnerSortName } from '@/papers/learnerOrder';
import type { RangeRecord } from '../api';
import { palcMarks } from '../marks';
import { shortDate } from './dateTexts';
import { LearnerLink } from './LearnerLink';
import { letterOf, periodTimes, periodTitle } from './markTexts';
import type { SectionProps } from './SectionLearners';
import '../marks.css';
import './SectionTable.css';

export function SectionTable({ data, onOpenLearner, onSelectDate }: SectionProps) {
  return (
    <Table className="section-table">
      <thead>
        <tr>
          <th scope="col">Learner</th>
          <th scope="col">LRN</th>
          {data.dates.map((date) => (
            <th key={date} scope="col">
              <button type="button" className="section-table__date" onClick={() => onSelectDate(date)}>
                {shortDate(date)}
              </button>
            </th>
          ))}
          {palcMarks.map(([mark, letter, label]) => (
            <th key={mark} scope="col" className="section-table__sum" title={label}>
              {letter}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {data.students.map((learner) => {
          // Lets each date column find its record directly; a date without one gives undefined.
          const records = new Map(learner.records.map((record) => [record.date, record]));
          const name = learnerSortName(learner);
          return (
            <tr key={learner.id}>
              <th scope="row">
                <LearnerLink learner={learner} onOpen={() => onOpenLearner(learner)} />
              </th>
              <td>{learner.lrn}</td>
              {data.dates.map((date) => {
                const record = records.get(date);
                // Undefined when the learner has no list of excluded dates, which leaves the
                // button enabled.
                const excluded = learner.excluded_dates?.includes(date);
                // Exclusion takes precedence over the recorded status in the styling. The click
                // passes the date along, unlike the click on the name, which opens the learner
                // without one.
                return (
                  <td
                    key={date}
                    className="section-table__day"
                    data-mark={excluded ? 'excluded' : record?.status}
                  >
                    <button
                      type="button"
                      disabled={excluded}
                      title={`Open ${name}'s attendance details for ${date}`}
                      onClick={() => onOpenLearner(learner, date)}
                    >
                      <Letters record={record} />
                    </button>
                  </td>
                );
              })}
              {palcMarks.map(([mark]) => (
                <td key={mark} className="section-table__sum">
                  {learner.summary?.[mark] ?? 0}
                </td>
              ))}
            </tr>
          );
        })}
      </tbody>
    </Table>
  );
}

/**
 * The period letters replace the day status rather than adding to it. The status letter is used
 * only when the period list is missing or empty, and each period's times go into its title.
 */
function Letters({ record }: { record: RangeRecord | undefined }) {
  const periods = record?.periods ?? [];
  if (periods.length === 0) return letterOf(record?.status);
  return periods.map((period) => (
    <span key={period.id} data-mark={period.status} title={periodTitle(period, periodTimes(period))}>
      {letterOf(period.status)}
    </span>
  ));
}
