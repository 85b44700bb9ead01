import type { Room } from './places.ts';
import type { School } from './school.ts';
import { sections as firstSections, type Section } from './sections.ts';
import { teachers as firstTeachers, type Pool, type Teacher } from './staff.ts';
import { type OfferedSubject, subjectsOf } from './subjects.ts';

export type ProgramEntry = {
  section_id: number;
  subject_id: number;
  teacher_id: number;
  /** 1 for Monday to 5 for Friday. */
  day: number;
  time_start: string;
  time_end: string;
  room_id: number | null;
  term: number;
};

/** A subject of a section with its teacher, who keeps it all year. */
type Load = { section: Section; subject: OfferedSubject; teacher: Teacher; pool: Pool };
type Lesson = Load & { period: number };

type Bell = [start: string, end: string];

/** Junior High meets every subject daily for 45 minutes; Senior High four times a week for an hour. */
const bells: Record<Pool, Bell[]> = {
  jhs: [
    ['07:30', '08:15'],
    ['08:15', '09:00'],
    ['09:00', '09:45'],
    ['10:00', '10:45'],
    ['10:45', '11:30'],
    ['13:00', '13:45'],
    ['13:45', '14:30'],
    ['14:30', '15:15'],
  ],
  shs: [
    ['07:30', '08:30'],
    ['08:30', '09:30'],
    ['10:00', '11:00'],
    ['11:00', '12:00'],
    ['13:00', '14:00'],
    ['14:00', '15:00'],
    ['15:00', '16:00'],
  ],
};

/** The class programs of all sections of this school year, for its three terms, without a clash. */
export function buildWeeklyProgram(school: School): ProgramEntry[] {
  const loads = assignTeachers(school);
  return [1, 2, 3].flatMap((term) => {
    const offered = loads.filter(({ subject }) => subject.terms.includes(term));
    const entries: ProgramEntry[] = [];
    for (const lesson of assignPeriods(offered)) {
      const [time_start, time_end] = bells[lesson.pool][lesson.period] ?? fail(lesson);
      const dayOff = lesson.pool === 'shs' ? (lesson.period % 5) + 1 : 0;
      for (const day of [1, 2, 3, 4, 5].filter((weekday) => weekday !== dayOff)) {
        const when = { day, time_start, time_end };
        entries.push({
          section_id: lesson.section.id,
          subject_id: lesson.subject.id,
          teacher_id: lesson.teacher.id,
          ...when,
          room_id: freeFacility(lesson, when, entries, school.rooms) ?? lesson.section.room_id,
          term,
        });
      }
    }
    return entries;
  });
}

/**
 * Advisers teach their own class; other classes go to whoever of the subject area has the fewest. The teachers of the
 * small school have the same classes in the large one.
 */
function assignTeachers({ sections, teachers }: School): Load[] {
  const loads: Load[] = [];
  for (const section of sections.filter(({ school_year_id }) => school_year_id === 2)) {
    const pool = section.curriculum === 'matatag' ? 'jhs' : 'shs';
    const isFirst = firstSections.includes(section);
    const staff = teachers.filter(
      (teacher) =>
        teacher.pool === pool &&
        teacher.school_id === section.school_id &&
        firstTeachers.includes(teacher) === isFirst,
    );
    for (const subject of subjectsOf(section)) {
      const experts = staff.filter(({ subject_area }) => subject_area === subject.area);
      const teacher =
        experts.find(({ id }) => id === section.adviser_id) ??
        leastBusy(experts.length > 0 ? experts : staff, subject.terms, loads);
      if (teacher) loads.push({ section, subject, teacher, pool });
    }
  }
  return loads;
}

function leastBusy(staff: Teacher[], terms: number[], loads: Load[]): Teacher | undefined {
  const classes = (teacher: Teacher) => {
    const own = loads.filter((load) => load.teacher === teacher);
    return Math.max(...terms.map((term) => own.filter(({ subject }) => subject.terms.includes(term)).length));
  };
  return staff.toSorted((one, other) => classes(one) - classes(other))[0];
}

/**
 * Gives every class a period of the day in which neither its section nor its teacher has another. When their free
 * periods differ, the classes in the way change places one after another, which always ends.
 */
function assignPeriods(loads: Load[]): Lesson[] {
  const lessons: Lesson[] = [];
  for (const load of loads) {
    const firstFree = (side: 'section' | 'teacher') =>
      bells[load.pool].findIndex(
        (_, period) => !lessons.some((lesson) => lesson.period === period && lesson[side] === load[side]),
      );
    let period = firstFree('section');
    let other = firstFree('teacher');
    let side: 'section' | 'teacher' = 'teacher';
    const placed = { ...load, period };
    lessons.push(placed);
    for (let moving: Lesson | undefined = placed; moving; ) {
      const current: Lesson = moving;
      current.period = period;
      const taken = period;
      moving = lessons.find((one) => one !== current && one.period === taken && one[side] === current[side]);
      [period, other] = [other, period];
      side = side === 'teacher' ? 'section' : 'teacher';
    }
  }
  return lessons;
}

/** The laboratory, workshop or court of the subject on Tuesdays and Thursdays, when no other class is in it. */
function freeFacility(
  { section, subject }: Lesson,
  { day, time_start, time_end }: Pick<ProgramEntry, 'day' | 'time_start' | 'time_end'>,
  entries: ProgramEntry[],
  rooms: Room[],
): number | undefined {
  if (!subject.facility || (day !== 2 && day !== 4)) return undefined;
  const room = rooms.find((one) => one.school_id === section.school_id && one.room_type === subject.facility);
  const taken = entries.some(
    (entry) =>
      entry.room_id === room?.id &&
      entry.day === day &&
      entry.time_start < time_end &&
      entry.time_end > time_start,
  );
  return taken ? undefined : room?.id;
}

function fail({ section, subject }: Lesson): never {
  throw new Error(`${section.section_name} has no period left for ${subject.name}.`);
}
