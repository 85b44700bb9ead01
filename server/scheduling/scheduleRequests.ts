import type { ScheduleChangeRequest } from '../../src/scheduling/review/api.ts';
import { manilaDate } from '../core/clock.ts';
import { invalid, notFound } from '../core/errors.ts';
import { type Call, pathId } from '../core/request.ts';
import { isServing } from '../directory/employment.ts';
import { teacherOfEntry } from './entries.ts';
import { type Obstacle, refusalOf } from './obstacles.ts';
import { tellTeacher } from './programNews.ts';
import { isPresent, isStanding } from './standing.ts';
import type { ClassRow } from './storedClass.ts';
import type { Place } from './timetable.ts';

type RequestRow = {
  id: number;
  requester_id: number;
  reviewer_id: number;
  schedule_id: number | null;
  /** A `Proposal` as JSON. */
  proposal: string;
  status: string;
  approved: number;
  decision_note: string | null;
};

/** The class as the teacher would have it, and what of that was asked for. Older requests don't tell. */
export type Proposal = Place & { asked?: Partial<Place> };

/**
 * Who must agree: the teacher whose class is in the way, or who has the subject in that section already, unless that one has
 * agreed.
 */
export function concernedColleague(
  call: Call,
  place: Place,
  obstacles: Obstacle[],
  stored?: ClassRow,
  agreed: number | null = null,
): number | null {
  const others = obstacles.filter(({ other }) => other.teacher_id && other.teacher_id !== place.teacher_id);
  // Nobody else can agree to what the teacher's own classes are in the way of.
  if (others.length < obstacles.length) throw refusalOf(call, obstacles);
  if (others[0]) return others[0].other.teacher_id;
  const isOwn = stored?.section_id === place.section_id && stored.subject_id === place.subject_id;
  if (isOwn) return null;
  const { section_id, subject_id, teacher_id } = place;
  const teaching = call.db.get<{ id: number | null; teacher_id: number }>(
    `SELECT t.id, e.teacher_id FROM schedule_entries e JOIN sections s ON s.id = e.section_id ${teacherOfEntry}
     WHERE ${isPresent} AND e.section_id = :section_id AND e.subject_id = :subject_id
       AND e.teacher_id <> :teacher_id ORDER BY e.teacher_id = :agreed DESC, t.id DESC LIMIT 1`,
    { section_id, subject_id, teacher_id, agreed, today: manilaDate(call.now) },
  );
  if (!teaching || teaching.teacher_id === agreed) return null;
  if (teaching.id) return teaching.id;
  throw invalid({ subject_id: ['The teacher of this class has left. The office gives it to someone else.'] });
}

type Opened = { requester: number; reviewer: number; stored: number | null; place: Proposal };

/** The same change is asked for once. Where another colleague has the class by now, that one decides. */
export function openRequest(call: Call, { requester, reviewer, stored, place }: Opened): void {
  const { db, viewer, now } = call;
  const proposal = JSON.stringify(place);
  const open = db.get<{ id: number; reviewer_id: number }>(
    "SELECT id, reviewer_id FROM schedule_requests WHERE status = 'pending' AND requester_id = ? AND proposal = ?",
    [requester, proposal],
  );
  if (open?.reviewer_id === reviewer) return;
  if (open) {
    db.run('UPDATE schedule_requests SET reviewer_id = ?, approved = 0, decision_note = NULL WHERE id = ?', [
      reviewer,
      open.id,
    ]);
  } else {
    db.run(
      `INSERT INTO schedule_requests (school_id, school_year_id, requester_id, reviewer_id, schedule_id, proposal,
         created_at) VALUES (?, ?, ?, ?, ?, ?, ?)`,
      [viewer.school_id, viewer.school_year_id, requester, reviewer, stored, proposal, now.toISOString()],
    );
  }
  tellTeacher(call, reviewer, 'A colleague asks for a schedule change', place, 'warning');
}

/** In SQL: the class that is to change, as the teacher has it from today on. What else is planned for it gives it other ids. */
const ownClass = `(SELECT id FROM schedule_entries
  WHERE class_id = (SELECT class_id FROM schedule_entries WHERE id = r.schedule_id)
    AND teacher_id = r.requester_id AND ${isStanding} ORDER BY effective_start LIMIT 1)`;

/** Nobody can agree any more to the change of a class that its teacher no longer has, or with a teacher who has left. */
const standing = `CASE WHEN status = 'pending' AND (schedule_id IS NOT NULL AND ${ownClass} IS NULL
    OR NOT EXISTS (SELECT 1 FROM teachers t WHERE t.id = r.requester_id AND ${isServing}))
  THEN 'outdated' ELSE status END`;

export function requestsOf({ db, viewer }: Call, teacher: number): ScheduleChangeRequest[] {
  const rows = db.all<Omit<RequestRow, 'status' | 'schedule_id'> & { standing: string }>(
    `SELECT id, ${standing} AS standing, approved, decision_note, requester_id, reviewer_id, proposal
     FROM schedule_requests r WHERE school_year_id = :year AND :teacher IN (requester_id, reviewer_id)
     ORDER BY standing = 'pending' DESC, id DESC LIMIT 20`,
    { teacher, year: viewer.school_year_id },
  );
  return rows.map(
    ({ id, standing: status, approved, decision_note, requester_id, reviewer_id, proposal }) => {
      const { section_id, day: day_of_week, time_start, time_end } = JSON.parse(proposal) as Place;
      return {
        id,
        status,
        is_requester: requester_id === teacher,
        can_review: reviewer_id === teacher,
        approved: Boolean(approved),
        decision_note,
        proposal: { section_id, day_of_week, time_start, time_end },
      };
    },
  );
}

/** An open request that concerns the teacher. */
export function requireRequest(call: Call, teacher: number): RequestRow {
  const request = call.db.get<RequestRow>(
    `SELECT id, requester_id, reviewer_id, ${ownClass} AS schedule_id, proposal, status, approved, decision_note
     FROM schedule_requests r
     WHERE id = ? AND ${standing} = 'pending' AND ? IN (requester_id, reviewer_id)`,
    [pathId(call), teacher],
  );
  if (!request) throw notFound('This change is no longer open.');
  return request;
}
