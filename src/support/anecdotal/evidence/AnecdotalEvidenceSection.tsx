/*
 * Puts the evidence of a record on the page: a calendar for each learner in each attendance month,
 * then a table of failing grades for each learner. The selection travels with the evidence and
 * supplies the dates, the term and the minimum in the captions. Nothing is fetched here, and names
 * come from the caller's list where it has them.
 */
import { dateLabel } from '@/app/dates/calendarDates';
import { passingGrade } from '@/class-record/gradeRules';
import type { AnecdotalEvidence } from '../records';
import { EvidenceCalendar } from './EvidenceCalendar';
import { GradeEvidence } from './GradeEvidence';
import '@/attendance/marks.css';
import './evidence.css';

/** Learners as a record or a pick list names them. */
type NamedLearner = { name: string } & ({ student_id: number } | { id: number });

type Props = {
  evidence: AnecdotalEvidence | null | undefined;
  /** As the screen or the paper names them elsewhere. */
  learners: readonly NamedLearner[];
};

/**
 * The two kinds of list keep the learner's id under different keys. Number() makes the result fit
 * the strict comparison in nameOf.
 */
const idOf = (learner: NamedLearner) => Number('student_id' in learner ? learner.student_id : learner.id);

/** What the school's own records say beside a report: in its form, in its details and on paper. */
export function AnecdotalEvidenceSection({ evidence, learners }: Props) {
  // Without a selection, or with type 'none', not even the heading appears.
  if (!evidence?.selection || evidence.selection.type === 'none') return null;
  // Each list is tested by its own length below, so either part can stand alone. Two months with
  // three learners each give six calendars.
  const { selection, attendance, grades } = evidence;
  // Undefined when the caller's list lacks the learner. A calendar then uses the name in the
  // attendance block, and a grade table a text such as "Learner 12".
  const nameOf = (id: number) => learners.find((learner) => idOf(learner) === id)?.name;
  return (
    <section className="evidence">
      <h3>Supporting evidence</h3>
      {attendance.length > 0 && (
        <>
          <p>
            SF2 class attendance calendar · {dateLabel(selection.start_date)} to{' '}
            {dateLabel(selection.end_date)}
          </p>
          <p className="evidence-note">
            P Present · X Absent · L Late · C Cutting class · ½ Half-day absence · ? Incomplete. Shaded dates
            fall outside the selection.
          </p>
          {attendance.flatMap((block) =>
            block.students.map((learner) => (
              <EvidenceCalendar
                key={`${block.month} ${learner.id}`}
                block={block}
                learner={learner}
                name={nameOf(learner.id) ?? learner.name}
                selection={selection}
              />
            )),
          )}
        </>
      )}
      {grades.length > 0 && (
        <>
          <p>
            SF9 learning progress and achievement ·{' '}
            {selection.term === 'final' ? 'Final grade' : `Term ${selection.term}`} · Minimum{' '}
            {selection.minimum_subjects} failing subject(s)
          </p>
          {grades.map((block) => (
            <GradeEvidence
              key={block.student_id}
              grades={block}
              name={nameOf(block.student_id) ?? `Learner ${block.student_id}`}
              term={selection.term}
            />
          ))}
          <p className="evidence-note">
            Only available grades below {passingGrade} are included. Unpublished grades remain subject to SF9
            access rules; missing grades are not counted as failures.
          </p>
        </>
      )}
    </section>
  );
}
