import { plainText } from '../../../src/app/textSearch.ts';
import type { Call } from '../../core/request.ts';
import { editableSections } from '../learners.ts';
import { idList, type SectionRow, sectionsOfSchool } from '../reach.ts';
import { type Register, yearNumbers } from './register.ts';

/** The class to which a register belongs, or why nothing of it is stored and what to do. */
export function classOfRegister(
  call: Call,
  register: Register,
  chosenGrade: number | null,
): SectionRow | string {
  const { db, viewer } = call;
  const place = db.get<{ code: string; school: string; year: string }>(
    `SELECT s.school_code AS code, s.name AS school, y.label AS year FROM schools s JOIN school_years y ON y.id = ?
     WHERE s.id = ?`,
    [viewer.school_year_id, viewer.school_id],
  );
  if (!place) return 'Choose a school first.';
  if (register.schoolId !== place.code) {
    return `The form is of the school with the ID “${register.schoolId}”, and ${place.school} has ${place.code}. Import the form of this school, or mend its School ID.`;
  }
  if (register.schoolYear !== yearNumbers(place.year)) {
    return `The form is of the school year “${register.schoolYear}”. Choose that year at the top of the page, or import the form of ${place.year}.`;
  }
  const grade = chosenGrade ?? register.grade;
  if (!grade || !register.section)
    return 'The form names no grade level or no section. Mend it and import it again.';

  const named = sectionsOfSchool(db, viewer).filter((section) => section.grade_level === grade);
  const [section, ...others] = narrowed(call, named, register);
  const asked = `Grade ${grade} ${register.section}`;
  if (!section)
    return `The school has no class ${asked} this year. Add it under Sections, or mend its name on the form.`;
  if (others.length > 0) {
    const names = [section, ...others].map(({ section_name }) => section_name).join(', ');
    return `${asked} has several subsections: ${names}. Name one of them on the form, or its track and strand.`;
  }
  if (editableSections(call).some(({ id }) => id === section.id)) return section;
  return `${asked} isn’t among the classes whose lists you keep.`;
}

/** Without capitals, accents and a grade in front: "GRADE 7 - SAMPAGUITA". */
const plainName = (name: string) => plainText(name).replace(/^(grade )?\d+ (?=.)/, '');

function narrowed(call: Call, sections: SectionRow[], { section, trackAndStrand }: Register): SectionRow[] {
  const wanted = plainName(section);
  const exact = sections.filter(({ section_name, base_name }) => {
    const name = plainName(section_name);
    return name === wanted && name !== plainName(base_name);
  });
  if (exact.length > 0) return exact;
  const subsections = sections.filter(({ base_name }) => plainName(base_name) === wanted);
  if (subsections.length < 2) return subsections;
  const said = ` ${plainText(trackAndStrand)} `;
  const isSaid = (name: string | null) => Boolean(name) && said.includes(` ${plainText(name ?? '')} `);
  const placements = call.db.all<Record<'id', number> & Record<'strands' | 'tracks', string>>(
    `SELECT s.id, json_array(s.subsection, d.code, d.name) AS strands, json_array(t.code, t.name) AS tracks
     FROM sections s LEFT JOIN strands d ON d.id = s.strand_id LEFT JOIN tracks t ON t.id = COALESCE(s.track_id, d.track_id)
     WHERE s.id IN (SELECT value FROM json_each(?))`,
    [idList(subsections.map(({ id }) => id))],
  );
  const by = (names: 'strands' | 'tracks') => {
    const ids = placements
      .filter((placement) => (JSON.parse(placement[names]) as (string | null)[]).some(isSaid))
      .map(({ id }) => id);
    return subsections.filter(({ id }) => ids.includes(id));
  };
  return [by('strands'), by('tracks')].find(({ length }) => length === 1) ?? subsections;
}
