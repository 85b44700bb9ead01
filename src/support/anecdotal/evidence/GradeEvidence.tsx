/*
 * Shows one learner's failing grades as a table, under a badge with their number. Both the count
 * and whether it reaches the selected minimum come with the data and aren't worked out from the
 * rows. Without rows, the table says that no visible grade matches.
 */
import { Badge } from '@/app/ui/Badge';
import { passingGrade } from '@/class-record/gradeRules';
import { orDash } from '@/papers/orDash';
import type { EvidenceGrades, EvidenceSelection } from '../records';

/**
 * `term` only words the column heading, and the grade itself is read from selected_grade.
 */
type Props = { grades: EvidenceGrades; name: string; term: EvidenceSelection['term'] };

/** The failing grades of one learner. */
export function GradeEvidence({ grades: { failing_count, qualifies, subjects }, name, term }: Props) {
  // A learner with one failing subject who doesn't qualify reads "1 failing subject(s) · Below
  // selected count".
  return (
    <section className="evidence-grades">
      <header>
        <h4>{name}</h4>
        <Badge tone={qualifies ? 'warning' : 'neutral'}>
          {`${failing_count} failing subject(s)${qualifies ? '' : ' · Below selected count'}`}
        </Badge>
      </header>
      <table className="records">
        <thead>
          <tr>
            <th>Learning area</th>
            <th>Teacher</th>
            <th>{term === 'final' ? 'Final grade' : `Term ${term} grade`}</th>
            <th>Remarks</th>
          </tr>
        </thead>
        <tbody>
          {subjects.map(({ id, name: subject, teacher, selected_grade, remarks_status }) => (
            <tr key={id}>
              <td>{subject}</td>
              <td>{orDash(teacher)}</td>
              <td className="failed">{selected_grade}</td>
              <td>{remarks_status === 'final' ? 'Failed' : `Below ${passingGrade} · Not yet final`}</td>
            </tr>
          ))}
          {subjects.length === 0 && (
            <tr>
              <td colSpan={4}>No visible failing grades match this selection.</td>
            </tr>
          )}
        </tbody>
      </table>
    </section>
  );
}
