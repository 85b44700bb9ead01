/*
 * Turns subjects into bare table rows, so it has to stand inside a table body whose head has the
 * same columns: name, the shown terms, final grade and remarks.
 */
import { orDash } from '@/papers/orDash';
import type { ReportSubject } from '../api';
import { type Term, terms } from '../rules/cardSubjects';

type Props = {
  subjects: readonly ReportSubject[];
  /** Shows this term's grade alone. */
  term?: Term;
  showCode?: boolean;
  /**
   * Keeps the rows and names but empties the grade and remark cells; the remark cell then carries
   * no data-status either.
   */
  blankGrades?: boolean;
};

/** The rows of a subject table: names, grades and remarks. */
export function ReportSubjectRows({ subjects, term, showCode = true, blankGrades = false }: Props) {
  // One chosen term makes the message for an empty list span 1 + 3 = 4 columns: name, term, final
  // grade and remarks.
  const shownTerms = term ? [term] : terms;
  if (subjects.length === 0) {
    return (
      <tr>
        <td colSpan={shownTerms.length + 3}>
          {term
            ? `No subjects are assigned for Term ${term}.`
            : 'No subjects are assigned for this authorized section.'}
        </td>
      </tr>
    );
  }
  return subjects.map((subject) => (
    <tr key={subject.id}>
      <th scope="row">
        {subject.name}
        {showCode && subject.code && <small>{subject.code}</small>}
      </th>
      {shownTerms.map((shown) => (
        <td key={shown}>{!blankGrades && orDash(subject.grades?.[shown])}</td>
      ))}
      <td>{!blankGrades && orDash(subject.final_grade)}</td>
      {blankGrades ? (
        <td />
      ) : (
        <td className="card-remark" data-status={subject.remarks_status ?? 'final'}>
          {subject.remarks}
        </td>
      )}
    </tr>
  ));
}
