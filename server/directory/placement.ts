import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { idList } from './reach.ts';

export type Enrollment = {
  section_id: number;
  grade_level: number | null;
  enrollment_status: string;
  enrollment_date: string | null;
};

export function enroll(
  { db, now, viewer }: Call,
  learnerId: number,
  { section_id, enrollment_status, enrollment_date }: Omit<Enrollment, 'grade_level'>,
): void {
  // Who had left the school is back.
  db.run('UPDATE learners SET is_active = 1 WHERE id = ?', [learnerId]);
  const first = enrollment_date ?? manilaDate(now);
  keepDaysOfClassLeft(db, learnerId, viewer.school_year_id, first);
  // A last day that was planned elsewhere is overtaken.
  db.run(
    `UPDATE enrollments SET exit_date = min(exit_date, :last)
     WHERE learner_id = :learner AND school_year_id = :year AND is_active = 0 AND exit_date >= :today`,
    {
      last: addDays(first, -1),
      learner: learnerId,
      year: viewer.school_year_id,
      today: manilaDate(now),
    },
  );
  // Taken off or moved by mistake: the class has the learner's earlier days again.
  const { changes } = db.run(
    `UPDATE enrollments SET is_active = 1, exit_type = NULL, exit_date = NULL, enrollment_status = :status,
       enrolled_on = min(enrolled_on, :first)
     WHERE id = (SELECT id FROM enrollments WHERE learner_id = :learner AND section_id = :section
       AND COALESCE(exit_type, 'moved_section') = 'moved_section' AND exit_date >= :before
       ORDER BY enrolled_on LIMIT 1)`,
    {
      status: enrollment_status,
      learner: learnerId,
      section: section_id,
      first,
      before: addDays(first, -1),
    },
  );
  if (changes) return;
  db.run(
    `INSERT INTO enrollments (learner_id, school_year_id, section_id, enrollment_status, enrolled_on)
     VALUES (?, ?, ?, ?, ?)`,
    [learnerId, viewer.school_year_id, section_id, enrollment_status, first],
  );
}

/**
 * Whoever had been there before the class list let them go, or was moved out by it, has moved, too: that class keeps
 * those days.
 */
function keepDaysOfClassLeft(db: Database, learner: number, year: number, first: string): void {
  db.run(
    `UPDATE enrollments AS e SET exit_type = 'moved_section', exit_date = min(exit_date, :last)
     WHERE learner_id = :learner AND school_year_id = :year AND is_active = 0 AND exit_date IS NOT NULL
       AND (exit_type = 'moved_out' OR exit_type IS NULL AND EXISTS (SELECT 1 FROM attendance_marks m
         WHERE m.learner_id = e.learner_id AND m.section_id = e.section_id AND m.status IN ('present', 'late')))`,
    { last: addDays(first, -1), learner, year },
  );
}

/** The former class keeps the learner's days up to the first one in the new, or up to the day on which they had left it. */
export function moveTo(call: Call, learnerId: number, enrollment: Enrollment): void {
  const { db, now, viewer } = call;
  const first = enrollment.enrollment_date ?? manilaDate(now);
  db.run(
    `UPDATE enrollments SET is_active = 0, exit_type = COALESCE(exit_type, 'moved_section'),
       exit_date = min(COALESCE(exit_date, :last), :last)
     WHERE learner_id = :learner AND school_year_id = :year AND is_active = 1`,
    { last: addDays(first, -1), learner: learnerId, year: viewer.school_year_id },
  );
  enroll(call, learnerId, enrollment);
  requireNoOtherClass(call, learnerId, first, 'enrollment_date');
}

/**
 * When the first day in the present section changes, the last one in the section before it does, too, for those who keep
 * both class lists.
 */
export function changeFirstDay(
  call: Call,
  learnerId: number,
  { before, now }: { before: string; now: string },
  editableSections: { id: number }[],
  field = 'enrollment_date',
): void {
  if (before === now) return;
  call.db.run(
    `UPDATE enrollments SET exit_date = :last WHERE id = (
       SELECT id FROM enrollments WHERE learner_id = :learner AND school_year_id = :year AND is_active = 0
         AND exit_type = 'moved_section' AND exit_date = :before ORDER BY enrolled_on DESC LIMIT 1)
       AND section_id IN (SELECT value FROM json_each(:editable))`,
    {
      learner: learnerId,
      year: call.viewer.school_year_id,
      last: addDays(now, -1),
      before: addDays(before, -1),
      editable: idList(editableSections.map(({ id }) => id)),
    },
  );
  requireNoOtherClass(call, learnerId, now, field);
}

/** Every day belongs to one class, or School Form 2 would count the learner in two. */
function requireNoOtherClass({ db, viewer }: Call, learner: number, first: string, field: string): void {
  const other = db.get<{ section_name: string; exit_date: string }>(
    `SELECT s.section_name, e.exit_date FROM enrollments e JOIN sections s ON s.id = e.section_id
     WHERE e.learner_id = :learner AND e.school_year_id = :year AND e.is_active = 0 AND e.exit_type IS NOT NULL
       AND e.exit_date >= max(e.enrolled_on, :first) ORDER BY e.exit_date DESC`,
    { learner, year: viewer.school_year_id, first },
  );
  if (other) {
    throw invalid({ [field]: [`The learner was in ${other.section_name} until ${other.exit_date}.`] });
  }
}
