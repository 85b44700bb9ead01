/*
 * Gathers what is known of one room of the viewer's school. The room is looked up first, because
 * the two lists find it differently: scheduled classes refer to a room by its name, home sections
 * by its id. Both lists then go into one reply, together with the number of classes.
 */
import type { RoomOccupancy } from '../../src/directory/records.ts';
import { notFound } from '../core/errors.ts';
import { listRecords } from '../core/records.ts';
import { type Call, pathId } from '../core/request.ts';
import { isPresent } from '../scheduling/standing.ts';
import { sections } from './records.ts';

/** Whose home a room is, and which classes meet there. */
export function roomOccupancy(call: Call): RoomOccupancy {
  const { db, viewer } = call;
  const room = db.get<{ id: number; room_name: string }>(
    'SELECT id, room_name FROM rooms WHERE id = ? AND school_id = ?',
    [pathId(call), viewer.school_id],
  );
  if (!room) throw notFound('This room was not found.');
  // A class without a teacher is still listed, with a null name, because teachers are joined by
  // LEFT JOIN. Weekdays sort by where their first three letters stand in the string: Mon gives 1,
  // Tue 4, Wed 7.
  const schedule_entries = db.all<RoomOccupancy['schedule_entries'][number]>(
    `SELECT e.id, e.term AS period, e.day, e.time_start, e.time_end, b.name AS subject_name, b.code AS subject_code,
       s.section_name, g.name AS grade_name, t.spoken_name AS teacher_name,
       (SELECT COUNT(*) FROM stays_now n WHERE n.section_id = s.id) AS learner_count
     FROM schedule_entries e JOIN sections s ON s.id = e.section_id JOIN subjects b ON b.id = e.subject_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     LEFT JOIN teachers t ON t.id = e.teacher_id
     WHERE s.school_id = ? AND s.school_year_id = ? AND s.is_active = 1 AND e.room = ? AND ${isPresent}
     ORDER BY e.term, instr('MonTueWedThuFriSatSun', substr(e.day, 1, 3)), e.time_start`,
    [viewer.school_id, viewer.school_year_id, room.room_name],
  );
  // The empty query keeps the parameters of this request from acting as filters on the list of
  // sections.
  const home = listRecords({ ...call, query: {} }, sections)
    .data as unknown as RoomOccupancy['home_sections'];
  return {
    home_sections: home.filter(({ room_id }) => room_id === room.id),
    schedule_entries,
    summary: { scheduled_classes: schedule_entries.length },
  };
}
