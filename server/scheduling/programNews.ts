import { formatTimeRange } from '../../src/app/dates/clockText.ts';
import type { NoticeTone } from '../../src/home/notifications/records.ts';
import { notify } from '../app/notify.ts';
import { notifyStaff } from '../app/staffNotices.ts';
import type { Call } from '../core/request.ts';
import { isWithinScope } from '../directory/reach.ts';
import { leadersOf, planning } from './planners.ts';
import { isStanding } from './standing.ts';
import type { Place } from './timetable.ts';

export const programPath = '/settings/profile?tab=program';

type Named = { subject: string; section: string; grade: number; school: number; adviser: number | null };

export function namesOf(
  { db }: Call,
  { section_id, subject_id }: Pick<Place, 'section_id' | 'subject_id'>,
): Named {
  const named = db.get<Named>(
    `SELECT b.name AS subject, g.name || ' ' || s.section_name AS section, g.level AS grade,
       s.school_id AS school, s.adviser_id AS adviser
     FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id JOIN subjects b ON b.id = ? WHERE s.id = ?`,
    [subject_id, section_id],
  );
  if (!named) throw new Error(`There is no class of subject ${subject_id} in section ${section_id}.`);
  return named;
}

export const accountsOf = ({ db }: Call, teacher: number): number[] =>
  db.all<{ id: number }>('SELECT id FROM users WHERE teacher_id = ?', [teacher]).map(({ id }) => id);

/** A weekly class, as news and the audit log call it. */
export function classText(
  call: Call,
  place: Pick<Place, 'section_id' | 'subject_id' | 'day' | 'time_start' | 'time_end'>,
): string {
  const { subject, section } = namesOf(call, place);
  return `${subject}, ${section}: ${place.day} ${formatTimeRange(place.time_start, place.time_end)}`;
}

/** News of a change that teachers agree on, for the one who has a part in it. */
export function tellTeacher(
  call: Call,
  teacher: number,
  title: string,
  place: Place,
  tone?: NoticeTone,
): void {
  const body = classText(call, place);
  notify(call, { users: accountsOf(call, teacher) }, { title, body, path: programPath, tone });
}

/**
 * Runs a change that a teacher makes to the own program. Who has a class there opens the records of its learners, so the
 * adviser and those who plan the classes are told of a new one, once for all its hours.
 */
export function tellingOfNewTeacher(call: Call, place: Place, change: () => void): void {
  const { db, viewer } = call;
  const { section_id, subject_id, teacher_id } = place;
  const known = db.get(
    `SELECT 1 FROM schedule_entries WHERE ${isStanding} AND section_id = ? AND subject_id = ? AND teacher_id = ?`,
    [section_id, subject_id, teacher_id],
  );
  change();
  if (known) return;
  const teacher = db.get<{ name: string }>('SELECT spoken_name AS name FROM teachers WHERE id = ?', [
    teacher_id,
  ]);
  const { subject, section, grade, school, adviser } = namesOf(call, place);
  const leaders = new Set(leadersOf(call, grade));
  notifyStaff(
    call,
    school,
    (standing, account) =>
      account.id !== viewer.account.id &&
      account.teacher_id !== teacher_id &&
      ((standing.capabilities.has(planning) && isWithinScope(db, standing, section_id)) ||
        leaders.has(account.id) ||
        (adviser !== null && account.teacher_id === adviser)),
    {
      title: `${teacher?.name} now teaches ${subject} in ${section}`,
      body: `Added by the teacher: ${place.day} ${formatTimeRange(place.time_start, place.time_end)}, Term ${place.term}.`,
      path: `/class-program?view=class&section=${section_id}&term=${place.term}`,
    },
  );
}
