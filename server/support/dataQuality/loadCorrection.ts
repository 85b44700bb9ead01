/*
 * Lets the office give a teacher to a class that the report found without one. requireLoad turns
 * the finding's id back into section, subject and term and fetches the class's schedule entries.
 * loadCorrection shows them as a form, and correctLoad writes the chosen teacher into the open
 * entries. Both work from the current entries and not from the report, so a class stays reachable
 * after it has its teacher.
 */
import type { TeacherLoadCorrection } from '../../../src/support/dataQuality.ts';
import { manilaDate } from '../../core/clock.ts';
import { invalid, notFound, overtaken } from '../../core/errors.ts';
import { id, readFields, wholeNumber } from '../../core/fields.ts';
import type { Call } from '../../core/request.ts';
import { ownSections } from '../../directory/ownSections.ts';
import { idList } from '../../directory/reach.ts';
import { staffedClasses } from '../../scheduling/entries.ts';
import { changeClass } from '../../scheduling/planClass.ts';
import { requireSchedule } from '../../scheduling/storedClass.ts';
import { loadOfFinding } from './classRules.ts';

/** The class of the program that a finding is about, also once it has its teacher. */
function requireLoad(call: Call) {
  const load = loadOfFinding(call.params.id ?? '');
  const section = ownSections(call).find((own) => own.id === load?.section_id);
  // The sections and today are parameters of staffedClasses, not of the text seen here. An id that
  // can't be read, or a section that isn't the viewer's own, skips the statement and ends in the
  // same not-found error as a class without entries.
  const entries =
    load && section
      ? call.db.all<{ id: number; teacher_id: number | null }>(
          `SELECT id, teacher_id FROM ${staffedClasses}
           WHERE subject_id = :subject AND term = :term ORDER BY teacher_id`,
          {
            sections: idList([section.id]),
            subject: load.subject_id,
            term: load.term,
            today: manilaDate(call.now),
          },
        )
      : [];
  if (!load || !section || entries.length === 0) throw notFound('This class is not in your class programs.');
  return { ...load, section, entries, open: entries.filter(({ teacher_id }) => teacher_id === null) };
}

/** The program has the section, subject and term: only the teacher is to be chosen. */
export function loadCorrection(call: Call): TeacherLoadCorrection {
  const { db, viewer } = call;
  const { section, subject_id, term, entries, open } = requireLoad(call);
  // One open entry is enough to show no teacher. With none open, the form shows the teacher of the
  // first entry.
  return {
    record: {
      teacher_id: open.length > 0 ? null : (entries[0]?.teacher_id ?? null),
      subject_id,
      section_id: section.id,
      semester: term,
    },
    can_edit: viewer.capabilities.has('tavrel.schedules.write'),
    sections: [{ id: section.id, section_name: section.section_name }],
    subjects: db.all('SELECT id, name, code FROM subjects WHERE id = ?', [subject_id]),
    teachers: db.all(
      `SELECT id, lastname, firstname, middlename, suffix FROM teachers
       WHERE school_id = ? AND is_active = 1 AND employment_status = 'active' ORDER BY sort_name`,
      [section.school_id],
    ),
  };
}

export function correctLoad(call: Call): null {
  const { db, body, event } = call;
  const { section, subject_id, term, entries, open } = requireLoad(call);
  const sent = readFields(body, {
    section_id: id,
    subject_id: id,
    teacher_id: id,
    semester: wholeNumber(1, 3),
  });
  // The form sends section, subject and term back, but they can't be changed here. A different
  // value is refused and not silently ignored.
  if (sent.section_id !== section.id || sent.subject_id !== subject_id || sent.semester !== term) {
    throw invalid({ semester: [`The class program has this class in Term ${term}. Change it there.`] });
  }
  // These are the same conditions as for the teachers offered by loadCorrection, asked again
  // because a teacher may have left since the form was opened.
  const teacher = db.get<{ spoken_name: string }>(
    `SELECT spoken_name FROM teachers
     WHERE id = ? AND school_id = ? AND is_active = 1 AND employment_status = 'active'`,
    [sent.teacher_id, section.school_id],
  );
  if (!teacher) throw invalid({ teacher_id: ['This teacher is not at the school any more.'] });
  // Nothing is open any more. If the class already has the chosen teacher, this is a repeated save
  // and succeeds without a change; another teacher is refused, so that a colleague's choice isn't
  // overwritten.
  if (open.length === 0) {
    if (entries.some(({ teacher_id }) => teacher_id === sent.teacher_id)) return null;
    throw overtaken('Someone else has chosen a teacher for this class meanwhile.');
  }
  // Entries that already have a teacher are left alone. Each open one goes through changeClass,
  // which can still refuse a teacher.
  for (const { id: entry } of open) {
    changeClass(call, requireSchedule(call, entry), { set: { teacher_id: sent.teacher_id } });
  }
  event.details = `${teacher.spoken_name} teaches ${section.grade_name} ${section.section_name} in Term ${term}`;
  return null;
}
