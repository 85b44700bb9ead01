/*
 * Matches an imported register to one section of the viewer's school and year. classOfRegister
 * answers with the section or with a sentence for the user, so a caller must test for a string
 * before using it. It checks the form's headings first, then the school and the year, then looks
 * for the section by name, and last whether the viewer may edit its list. The name search is in
 * narrowed, which hands back several sections when the form doesn't settle on one.
 */
import { plainText } from '../../../src/app/textSearch.ts';
import type { Call } from '../../core/request.ts';
import { editableSections } from '../learners.ts';
import { idList, type SectionRow, sectionsOfSchool } from '../reach.ts';
import { type Register, withoutGrade, yearNumbers } from './register.ts';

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
  const grade = chosenGrade ?? register.grade;
  const { schoolId, schoolYear, section: name } = register;
  // The labels are the ones quoted in the message. A grade that the form lacks counts as missing
  // only if none was chosen, because the choice already stands in for it.
  const needed = { 'School ID': schoolId, 'School Year': schoolYear, 'Grade Level': grade, Section: name };
  const missing = Object.entries(needed).flatMap(([label, value]) => (value ? [] : `“${label}”`));
  if (!grade || missing.length > 0) {
    return `The form says nothing beside ${missing.join(' and ')}. Mend it and import it again.`;
  }
  if (schoolId !== place.code) {
    return `The form is of the school with the ID “${schoolId}”, and ${place.school} has ${place.code}. Import the form of this school, or mend its School ID.`;
  }
  if (schoolYear !== yearNumbers(place.year)) {
    return `The form is of the school year “${schoolYear}”. Choose that year at the top of the page, or import the form of ${place.year}.`;
  }

  const named = sectionsOfSchool(db, viewer).filter((section) => section.grade_level === grade);
  const [section, ...others] = narrowed(call, named, register);
  const asked = `Grade ${grade} ${name}`;
  if (!section)
    return `The school has no class ${asked} this year. Add it under Sections, or mend its name on the form.`;
  if (others.length > 0) {
    const names = [section, ...others].map(({ section_name }) => section_name).join(', ');
    return `${asked} has several subsections: ${names}. Name one of them on the form, or its track and strand.`;
  }
  if (editableSections(call).some(({ id }) => id === section.id)) return section;
  return `${asked} isn’t among the classes whose lists you keep.`;
}

const plainName = (name: string) => plainText(withoutGrade(name));

function narrowed(call: Call, sections: SectionRow[], { section, trackAndStrand }: Register): SectionRow[] {
  const wanted = plainName(section);
  // A full name such as “Bonifacio (STEM)” settles it at once. A bare “Bonifacio” equals the base
  // name and so goes on to the subsections.
  const exact = sections.filter(({ section_name, base_name }) => {
    const name = plainName(section_name);
    return name === wanted && name !== plainName(base_name);
  });
  if (exact.length > 0) return exact;
  const subsections = sections.filter(({ base_name }) => plainName(base_name) === wanted);
  if (subsections.length < 2) return subsections;
  // The spaces around both texts let only whole words match, so “ict” isn't found in “district”.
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
  // Beside its subsections, the section itself may have a class.
  const itself = subsections.filter(({ section_name }) => plainName(section_name) === wanted);
  // A strand counts before a track, and a track before the section itself, but just where exactly
  // one section is left. Otherwise the whole list goes back, and the caller asks for a subsection.
  return [by('strands'), by('tracks'), itself].find(({ length }) => length === 1) ?? subsections;
}
