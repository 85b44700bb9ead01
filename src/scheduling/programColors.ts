/*
 * Picks the border, background and text colours of a class or a section. The kind of subject
 * decides first; a class without a special kind gets a hue hashed from its teacher, or from its
 * subject when there is no teacher key. Sections take their hue from their place in a list
 * instead. Nothing is stored, so equal keys give equal colours wherever they are drawn.
 */
import { pickByHash } from '@/app/ui/pickByHash';
import type { ProgramSubject } from './programEntries';
import { subjectKindText } from './subjectKinds';

export type ProgramColors = {
  border: string;
  background: string;
  text: string;
  specialized: boolean;
  family: 'techpro' | 'academic-elective' | 'applied' | 'specialized' | 'teacher' | 'section';
};

/**
 * The id comes first, so a person passed once as an object and once as a bare id gets one hue only
 * if both carry the same id.
 */
type Person = {
  id?: number | string | null;
  user_id?: number | string | null;
  name?: string | null;
  full_name?: string | null;
};

const techpro: ProgramColors = {
  border: '#087f89',
  background: '#dff5f5',
  text: '#07515a',
  specialized: true,
  family: 'techpro',
};
const academicElective: ProgramColors = {
  border: '#7354b8',
  background: '#eee8fb',
  text: '#49317e',
  specialized: true,
  family: 'academic-elective',
};
const specialized: ProgramColors = {
  border: '#b13d78',
  background: '#f9e3ef',
  text: '#74244e',
  specialized: true,
  family: 'specialized',
};

/**
 * The colours of a class: those of its kind of subject, else those of its teacher, who has the same hue in every
 * program, chart and card. By subject, the hue is the subject's own.
 */
export function programColors(
  subject: ProgramSubject | null | undefined,
  teacher: Person | number | string | null = null,
  bySubject = false,
): ProgramColors {
  const kind = subjectKindText(subject);
  // Falls through on 0 and empty texts too; the last word gives subjects without any key one
  // common hue.
  const subjectKey = subject?.id || subject?.code || subject?.name || 'subject';
  // The order of the tests matters: "elective" and "immersion" also match the broad pattern
  // further down, so the narrower kinds must return before it.
  if (/tech-?pro|tvl|technical|work.?immersion/.test(kind)) return techpro;
  if (/academic.?elective|elective.?field/.test(kind)) return academicElective;
  if (kind.includes('applied')) {
    const hue = pickByHash(subjectKey, [18, 30, 42]);
    return {
      border: `hsl(${hue} 78% 39%)`,
      background: `hsl(${hue} 82% 89%)`,
      text: `hsl(${hue} 82% 23%)`,
      specialized: true,
      family: 'applied',
    };
  }
  if (/specialized|elective|immersion/.test(kind)) return specialized;

  // A missing teacher, or the id 0, falls back to the subject, so such classes still differ in
  // colour.
  const key = bySubject ? subjectKey : personKey(teacher) || subjectKey;
  const hue = pickByHash(key, [212, 146, 268, 188, 326, 94, 226, 164, 290, 198]);
  return {
    border: `hsl(${hue} 62% 42%)`,
    background: `hsl(${hue} 68% 93%)`,
    text: `hsl(${hue} 70% 25%)`,
    specialized: false,
    family: 'teacher',
  };
}

function personKey(person: Person | number | string | null) {
  if (!person || typeof person !== 'object') return person;
  return person.id || person.user_id || person.name || person.full_name;
}

/** The colours of a teacher's sections, by their place in the list: neighbours lie far apart. */
export function sectionProgramColors(index: number): ProgramColors {
  // Steps of about 137.5 degrees keep neighbours apart: places 0, 1 and 2 get 210, 348 and 125.
  const hue = Math.round((index * 137.508 + 210) % 360);
  return {
    border: `hsl(${hue} 66% 36%)`,
    background: `hsl(${hue} 76% 91%)`,
    text: `hsl(${hue} 76% 21%)`,
    specialized: false,
    family: 'section',
  };
}
