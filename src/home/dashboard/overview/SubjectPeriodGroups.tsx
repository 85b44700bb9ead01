/*
 * Shows the subjects in one foldable section for each term or quarter, as grouped by
 * groupByPeriod.
 */
import type { OverviewSubject } from '../records';
import { groupByPeriod, periodWord, subjectClass } from './overviewLists';
import { type OpenSubject, SubjectList } from './SubjectList';
import './SubjectPeriodGroups.css';

type Props = {
  subjects: readonly OverviewSubject[];
  periodMode?: string | null;
  currentPeriod: number;
  onOpen: OpenSubject;
};

/** The subjects by term or quarter; those of past ones are folded. */
export function SubjectPeriodGroups({ subjects, periodMode, currentPeriod, onOpen }: Props) {
  // With 2 as the current period, section 1 starts folded, 2 and 3 start open with their number of
  // subjects, and 3 leaves out the progress. The key includes currentPeriod, so a change of period
  // mounts the sections anew and folds them to match, whatever the reader had toggled before.
  return (
    <div className="subject-periods">
      {groupByPeriod(subjects, currentPeriod).map((group) => (
        <details key={`${currentPeriod} ${group.period}`} open={group.period >= currentPeriod}>
          <summary>
            <strong>
              {periodWord(periodMode)} {group.period}
            </strong>{' '}
            <span>
              {group.period < currentPeriod
                ? 'Completed · Show subjects'
                : `${group.subjects.length} subjects`}
            </span>
          </summary>
          <SubjectList
            subjects={group.subjects}
            about={(subject) => subjectClass(subject, 'Specialized subject')}
            upcoming={group.period > currentPeriod}
            onOpen={onOpen}
          />
        </details>
      ))}
    </div>
  );
}
