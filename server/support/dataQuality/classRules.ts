/*
 * Checks whether the classes are set up: each section with an adviser and a room, each class with
 * a teacher, each begun term with a class program. The three checks work alike, adding to a tally
 * for each section and a finding for each gap, and the table at the end joins them with their
 * texts. The ids of findings carry meaning, since `loadOfFinding` reads section, subject and term
 * back out of them.
 */
import { counted } from '../../../src/app/ui/counted.ts';
import { earliest } from '../../core/dates.ts';
import { advisedSections } from '../../directory/advisers.ts';
import { isServingOn } from '../../directory/employment.ts';
import { idList, type SectionRow } from '../../directory/reach.ts';
import { staffedClasses } from '../../scheduling/entries.ts';
import { isStanding } from '../../scheduling/standing.ts';
import { subjectWriters } from '../../scheduling/subjectTeachers.ts';
import { type Checked, type Found, type Rule, type Scope, tally } from './rule.ts';

const nameOf = ({ grade_name, section_name }: SectionRow) => `${grade_name} ${section_name}`;

function sectionSetup({ db, sections, today, yearEnd }: Scope): Checked {
  const sum = tally();
  const found: Found[] = [];
  const withRoom = new Set(
    db
      .all<{ id: number }>(
        'SELECT id FROM sections WHERE room_id IS NOT NULL AND id IN (SELECT value FROM json_each(?))',
        [idList(sections.map(({ id }) => id))],
      )
      .map(({ id }) => id),
  );
  // Asks for advisers as of today, but not beyond the last day of the school year, so a closed
  // year is judged by how it ended.
  const advised = advisedSections(
    db,
    sections.map(({ id }) => id),
    earliest(today, yearEnd),
  );
  for (const section of sections) {
    const isAdvised = advised.has(section.id);
    const hasRoom = withRoom.has(section.id);
    // A section can earn two points. One with an adviser but no room gets 1 of 2, and its finding
    // is of low severity.
    sum.add({ section_id: section.id }, 2, Number(isAdvised) + Number(hasRoom));
    if (isAdvised && hasRoom) continue;
    // The record still names an adviser, yet none is serving as such on that day.
    const hasLeft = section.adviser_id !== null && !isAdvised;
    // An adviser who has left gets a sentence of their own and is not listed as missing too. A
    // section that never had either reads "The section has no adviser and no room."
    const missing = [...(isAdvised || hasLeft ? [] : ['adviser']), ...(hasRoom ? [] : ['room'])];
    found.push({
      id: `section-${section.id}`,
      entity: nameOf(section),
      explanation: [
        ...(hasLeft ? ['The section’s adviser has left the school.'] : []),
        ...(missing.length > 0 ? [`The section has no ${missing.join(' and no ')}.`] : []),
      ].join(' '),
      path: `/sections?section_id=${section.id}`,
      severity: isAdvised ? 'low' : 'high',
      section_id: section.id,
      section_name: section.section_name,
    });
  }
  return { counts: sum.counts(), found };
}

/** The class that a finding of `openLoads` is about. */
export function loadOfFinding(id: string) {
  // Must match the id that `openLoads` builds: `load-12-5-2` gives section 12, subject 5 and term
  // 2. Any other id, also one with a term outside 1 to 3, leaves `term` undefined and returns
  // null.
  const [, section, subject, term] = /^load-(\d+)-(\d+)-([1-3])$/.exec(id) ?? [];
  return term ? { section_id: Number(section), subject_id: Number(subject), term: Number(term) } : null;
}

/**
 * One subject of a section in one term, where `open` counts its periods in the program without a
 * teacher.
 */
type Load = { section_id: number; subject_id: number; subject: string; term: number; open: number };

/**
 * Classes of the program that nobody teaches, or whose teacher has left the school. Once the term is over, only its grades are
 * left to release, by whoever has the class since.
 */
function openLoads({ db, sections, today, terms }: Scope): Checked {
  const sum = tally();
  const found: Found[] = [];
  const byId = new Map(sections.map((section) => [section.id, section]));
  const loads = db.all<Load>(
    `SELECT e.section_id, e.subject_id, b.name AS subject, e.term, SUM(e.teacher_id IS NULL) AS open
     FROM ${staffedClasses} e JOIN subjects b ON b.id = e.subject_id
     GROUP BY e.section_id, e.subject_id, e.term`,
    { sections: idList([...byId.keys()]), today },
  );
  const serving = db.all<{ id: number }>(`SELECT t.id FROM teachers t WHERE ${isServingOn('?')}`, [today]);
  const here = new Set(serving.map(({ id }) => id));
  // A term is still running on its end date and is over from the next day.
  const isOver = (term: number) => terms.some((one) => one.term === term && one.end_date < today);
  for (const { section_id, subject_id, subject, term, open } of loads) {
    const section = byId.get(section_id);
    if (!section) continue;
    // A function, so that the writers are looked up only for classes with open periods in a term
    // that is over.
    const writers = () => subjectWriters(db, section)({ section_id, subject_id, period: term }, today);
    // With 4 open periods in a running term the class is open. Once the term is over, it no longer
    // is if at least one of those who may write its grades still serves at the school.
    const isOpen = open > 0 && !(isOver(term) && writers().some((one) => here.has(one)));
    sum.add({ section_id }, 1, isOpen ? 0 : 1);
    if (!isOpen) continue;
    found.push({
      id: `load-${section_id}-${subject_id}-${term}`,
      entity: `${subject} · ${nameOf(section)} · Term ${term}`,
      explanation: `${counted(open, 'period')} a week without a teacher.`,
      path: `/class-program?section_id=${section_id}&term=${term}`,
      records: open,
      section_id,
      section_name: section.section_name,
    });
  }
  return { counts: sum.counts(), found };
}

function missingPrograms({ db, sections, terms, today }: Scope): Checked {
  const sum = tally();
  const found: Found[] = [];
  // Keys such as `12 2` stand for section and term, so the loop below needs no query for each
  // pair.
  const scheduled = new Set(
    db
      .all<{ section_id: number; term: number }>(
        `SELECT DISTINCT section_id, term FROM schedule_entries
         WHERE ${isStanding} AND section_id IN (SELECT value FROM json_each(?))`,
        [idList(sections.map(({ id }) => id))],
      )
      .map(({ section_id, term }) => `${section_id} ${term}`),
  );
  // The first enrollment stands for the day on which the section was opened.
  const opened = db.all<{ id: number; day: string }>(
    `SELECT section_id AS id, MIN(enrolled_on) AS day FROM enrollments
     WHERE section_id IN (SELECT value FROM json_each(?)) GROUP BY section_id`,
    [idList(sections.map(({ id }) => id))],
  );
  const openedOn = new Map(opened.map(({ id, day }) => [id, day]));
  for (const section of sections) {
    // A section that is opened in October had no classes in Term 1.
    const since = openedOn.get(section.id) ?? today;
    // Terms that ended before the section was opened are not expected of it, but one that ended on
    // that very day is. A section without enrollments counts as opened today. Terms yet to begin
    // aren't in `terms`, so no program is asked for them.
    for (const { term } of terms.filter(({ end_date }) => end_date >= since)) {
      const isScheduled = scheduled.has(`${section.id} ${term}`);
      sum.add({ section_id: section.id }, 1, isScheduled ? 1 : 0);
      if (isScheduled) continue;
      found.push({
        id: `program-${section.id}-${term}`,
        entity: `${nameOf(section)} · Term ${term}`,
        explanation: `The section has no class program for Term ${term}.`,
        path: `/class-program?section_id=${section.id}&term=${term}`,
        section_id: section.id,
        section_name: section.section_name,
      });
    }
  }
  return { counts: sum.counts(), found };
}

const planners = ['Principal', 'Scheduling administrator'];

export const classRules: Rule[] = [
  {
    key: 'sections',
    label: 'Section setup',
    title: 'Section without adviser or room',
    status: 'incomplete',
    severity: 'high',
    reason: 'Forms are signed by the adviser, and families are told the room.',
    source: 'section record',
    roles: ['Principal', 'Registrar'],
    action: 'Choose the adviser and the room in the section’s record.',
    module: 'sections',
    check: sectionSetup,
  },
  {
    key: 'teacher_loads',
    label: 'Teaching loads',
    title: 'Class without a teacher',
    status: 'incomplete',
    severity: 'high',
    reason: 'Attendance and grades of a class are recorded by its teacher.',
    source: 'class period',
    roles: planners,
    action: 'Choose the teacher who takes the class.',
    module: 'class_program',
    check: openLoads,
  },
  {
    key: 'class_program',
    label: 'Class programs',
    title: 'Missing class program',
    status: 'incomplete',
    severity: 'high',
    reason: 'Without its periods, a class can’t take attendance by subject.',
    source: 'section record',
    roles: planners,
    action: 'Enter the weekly class program of the term.',
    module: 'class_program',
    check: missingPrograms,
  },
];
