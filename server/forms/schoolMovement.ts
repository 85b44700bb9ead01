import type { Database } from '../core/database.ts';
import { idList } from '../directory/reach.ts';
import { wayOut } from '../directory/stays.ts';
import type { Span } from '../scheduling/yearLimits.ts';
import { movement } from './sf2Counts.ts';

export type Movement = {
  stay_id: number;
  section_id: number;
  learner_id: number;
  sex: string;
  date: string;
  kind: 'dropped_out' | 'transferred_out' | 'transferred_in';
  /** The official code of why a learner dropped out; of another reason, what was specified. */
  reason: string | null;
};

const death = 'b.3';

/** In SQL, of the stay `o` before a stay `e`: whoever only changes the class afterwards has come to the school once. */
const ofFormerStay = (
  value: string,
) => `(SELECT ${value} FROM enrollments o JOIN sections os ON os.id = o.section_id
  WHERE o.learner_id = e.learner_id AND o.school_year_id = e.school_year_id AND o.enrolled_on < e.enrolled_on
  ORDER BY o.enrolled_on DESC LIMIT 1)`;

/** Who left the school from these sections, or came to them from another school; a change of class is neither. */
export function movementsOf(db: Database, sections: number[]): Movement[] {
  return db.all<Movement>(
    `SELECT e.id AS stay_id, e.section_id, e.learner_id, l.sex, e.exit_date AS date, e.exit_type AS kind,
       iif(e.exit_reason_code = 'f', 'f. ' || e.exit_reason_note, e.exit_reason_code) AS reason
     FROM enrollments e JOIN learners l ON l.id = e.learner_id
     WHERE e.section_id IN (SELECT value FROM json_each(:sections))
       AND ${wayOut} IN ('dropped_out', 'transferred_out')
     UNION ALL
     SELECT e.id, e.section_id, e.learner_id, l.sex, e.enrolled_on, 'transferred_in', NULL
     FROM enrollments e JOIN learners l ON l.id = e.learner_id JOIN sections s ON s.id = e.section_id
     WHERE e.section_id IN (SELECT value FROM json_each(:sections)) AND (
       e.entry_type = 'transferred_in'
       -- Grade 7 calls it "Moved in".
       OR COALESCE(e.entry_type, 'moved_in') = 'moved_in' AND e.enrollment_status = 'transferred_in'
         AND s.school_id IS NOT ${ofFormerStay("iif(o.exit_type = 'transferred_out', NULL, os.school_id)")}
       OR EXISTS (
           SELECT 1 FROM enrollments o JOIN sections os ON os.id = o.section_id
           WHERE o.learner_id = e.learner_id AND o.school_year_id = e.school_year_id
             AND o.exit_type = 'transferred_out' AND os.school_id <> s.school_id AND o.enrolled_on < e.enrolled_on)
         AND s.school_id IS NOT ${ofFormerStay('os.school_id')})`,
    { sections: idList(sections) },
  );
}

/** The columns of School Form 4 about who came and left, up to the end of a month. */
export function movementFigures(moves: Movement[], { start, end }: Span) {
  const figures = (kind: Movement['kind']) =>
    movement(
      moves.filter((move) => move.kind === kind),
      start,
      end,
    );
  return {
    nlpa: figures('dropped_out'),
    transferred_out: figures('transferred_out'),
    transferred_in: figures('transferred_in'),
  };
}

export function mortality(moves: Movement[], { start, end }: Span) {
  return movement(
    moves.filter(({ reason }) => reason === death),
    start,
    end,
  );
}
