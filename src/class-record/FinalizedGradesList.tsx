/*
 * Gathers the finalized grades of all subjects into one row of cards. Each card gets its subject
 * and one result, along with the teachers, the student and the period mode that all cards share.
 */
import { Card } from '@/app/ui/Card';
import {
  GradeCard,
  type GradeCardResult,
  type GradeCardStudent,
  type GradeCardSubject,
  type GradeCardTeacher,
} from './views/GradeCard';

type GradedSubject = GradeCardSubject & { finalized_grades?: GradeCardResult[] | null };

type Props = {
  subjects?: GradedSubject[] | null;
  teachers?: GradeCardTeacher[] | null;
  student?: GradeCardStudent | null;
  periodMode?: string | null;
};

/** The signed-in learner's finalized grades; nothing until there is one. */
export function FinalizedGradesList({ subjects, teachers, student, periodMode }: Props) {
  // Makes one entry per grade, not per subject: a subject with two finalized periods gives two
  // cards, one with null or an empty list gives none.
  const results = (subjects ?? []).flatMap((subject) =>
    (subject.finalized_grades ?? []).map((result) => ({ subject, result })),
  );
  // Leaves out the whole section, so that no heading stands above an empty row.
  if (results.length === 0) return null;
  return (
    <section aria-label="My finalized grades">
      <Card eyebrow="Released results" title="My finalized grades">
        <div className="grade-cards grade-cards--row">
          {results.map(({ subject, result }) => (
            <GradeCard
              key={`${subject.id}:${result.period}`}
              subject={subject}
              result={result}
              periodMode={periodMode}
              teachers={teachers ?? []}
              student={student ?? {}}
            />
          ))}
        </div>
      </Card>
    </section>
  );
}
