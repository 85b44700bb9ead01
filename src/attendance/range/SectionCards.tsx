/*
 * Lists each learner as a card with a link, the sums of the marks and a button for each date. The
 * link opens the learner, whereas a date button opens that date for the section as a whole.
 */
import { palcMarks } from '../marks';
import { DayButton } from './DayButton';
import { shortDate } from './dateTexts';
import { LearnerLink } from './LearnerLink';
import { lettersOf } from './markTexts';
import type { SectionProps } from './SectionLearners';
import '../marks.css';
import './SectionCards.css';

export function SectionCards({ data, onOpenLearner, onSelectDate }: SectionProps) {
  return (
    <ul className="section-cards">
      {data.students.map((learner) => {
        // Indexed once per learner, so each date below is a lookup instead of a search through the
        // list.
        const records = new Map(learner.records.map((record) => [record.date, record]));
        return (
          <li key={learner.id} className="section-cards__learner">
            <LearnerLink learner={learner} meta={learner.lrn} onOpen={() => onOpenLearner(learner)} />
            <ul className="section-cards__summary" aria-label="PALC summary">
              {palcMarks.map(([mark, letter, label]) => {
                // A mark missing from the summary counts as 0, and a zero count is styled as
                // "none" so that only marks the learner has stand out.
                const count = learner.summary?.[mark] ?? 0;
                return (
                  <li key={mark} data-mark={count > 0 ? mark : 'none'} title={label}>
                    {letter} <strong>{count}</strong>
                  </li>
                );
              })}
            </ul>
            <div className="section-cards__days">
              {data.dates.map((date) => {
                // Undefined on a date without a record, which leaves the button without a mark
                // attribute.
                const record = records.get(date);
                return (
                  <DayButton key={date} data-mark={record?.status} onClick={() => onSelectDate(date)}>
                    <small>{shortDate(date)}</small> <strong>{lettersOf(record)}</strong>
                  </DayButton>
                );
              })}
            </div>
          </li>
        );
      })}
    </ul>
  );
}
