/*
 * Shows one term's subjects in groups, with the average in a body of its own below them. The rows
 * are written by a function handed to SubjectGroups, which calls for them with the subjects of a
 * group.
 */
import { orDash } from '@/papers/orDash';
import type { ReportSubject } from '../api';
import { averageGrade, averageRemark, termRemark } from '../rules/cardGrades';
import { isYearLongSpecialized, subjectsOfferedInTerm, type Term } from '../rules/cardSubjects';
import { SubjectGroups } from './SubjectGroups';

type Props = { subjects: readonly ReportSubject[]; term: Term; blankGrades?: boolean };

/** One term of the Grade 12 report card. */
export function Sf9TermTable({ subjects, term, blankGrades = false }: Props) {
  // Year-long specialized subjects have their own table on the progress page, so they are kept out
  // of these rows.
  const shown = subjectsOfferedInTerm(subjects, term).filter((subject) => !isYearLongSpecialized(subject));
  // Averages the filtered list, so the year-long specialized subjects do not count in it.
  const average = averageGrade(shown, term);
  // A subject without a grade for this term shows its final grade: no term grade and a final grade
  // of 88 prints 88. Because of ??, a term grade of 0 would still be kept.
  return (
    <section className="sf9-progress__term">
      <h3>TERM {term} · LEARNING PROGRESS AND ACHIEVEMENT</h3>
      <table className="card-table sf9-term">
        <colgroup>
          <col />
          <col />
          <col />
        </colgroup>
        <thead>
          <tr>
            <th scope="col">Learning Areas</th>
            <th scope="col">
              Final
              <br />
              Grade
            </th>
            <th scope="col">Remarks</th>
          </tr>
        </thead>
        <SubjectGroups subjects={shown} k12 columnCount={3}>
          {(subjects) =>
            subjects.map((subject) => (
              <tr key={subject.id}>
                <td className="card-subject">{subject.name}</td>
                <td>{!blankGrades && orDash(subject.grades?.[term] ?? subject.final_grade)}</td>
                <td>{!blankGrades && termRemark(subject)}</td>
              </tr>
            ))
          }
        </SubjectGroups>
        <tbody>
          <tr className="card-average">
            <th scope="row">Term {term} Average</th>
            <td>{!blankGrades && orDash(average)}</td>
            <td>{!blankGrades && averageRemark(average)}</td>
          </tr>
        </tbody>
      </table>
    </section>
  );
}
