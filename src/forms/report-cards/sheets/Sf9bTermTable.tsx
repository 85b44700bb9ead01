/*
 * Draws the table of one term. The subjects are first narrowed to those offered in the term, and
 * that one list feeds both the average and the grouped rows, so the two agree. Each group brings
 * its own table body, and a last body holds the average. With blank grades the labels stay, while
 * the three cells beside the average's label are left empty.
 */
import { orDash } from '@/papers/orDash';
import type { ReportSubject } from '../api';
import { averageGrade, averageRemark } from '../rules/cardGrades';
import { subjectsOfferedInTerm, type Term } from '../rules/cardSubjects';
import { ReportSubjectRows } from './ReportSubjectRows';
import { SubjectGroups } from './SubjectGroups';

type Props = { subjects: readonly ReportSubject[]; term: Term; blankGrades?: boolean; k12: boolean };

/** One term of the senior-high report card. */
export function Sf9bTermTable({ subjects, term, blankGrades = false, k12 }: Props) {
  // When nothing is offered in the term, the last body gets `ReportSubjectRows` with an empty
  // list, ahead of the average row.
  const shown = subjectsOfferedInTerm(subjects, term);
  const average = averageGrade(shown, term);
  return (
    <section className="sf9b-term">
      <h2>Term {term} · Learning Progress and Achievement</h2>
      <table className="card-table">
        <thead>
          <tr>
            <th scope="col">Learning Areas</th>
            <th scope="col">Term {term} Grade</th>
            <th scope="col">Final Grade</th>
            <th scope="col">Remarks</th>
          </tr>
        </thead>
        <SubjectGroups subjects={shown} k12={k12} columnCount={4}>
          {(subjects) => (
            <ReportSubjectRows subjects={subjects} term={term} showCode={false} blankGrades={blankGrades} />
          )}
        </SubjectGroups>
        <tbody>
          {shown.length === 0 && <ReportSubjectRows subjects={[]} term={term} />}
          <tr className="card-average">
            <th scope="row">Term {term} Average</th>
            <td>{!blankGrades && orDash(average)}</td>
            <td>{!blankGrades && '—'}</td>
            <td>{!blankGrades && averageRemark(average, 'Incomplete')}</td>
          </tr>
        </tbody>
      </table>
    </section>
  );
}
