import { designationKeyOf } from '../directory/governance.ts';
import { classPositions } from '../directory/officers.ts';
import type { Enrollment } from './people.ts';
import type { School } from './school.ts';

/** The designations of the teachers, and the officers of the classes that have chosen theirs. */
export function buildGovernance({ teachers, sections }: School, enrollments: Enrollment[]) {
  const chosen = sections.filter(
    ({ school_year_id, base_name }) => school_year_id === 2 && base_name !== 'Rosal',
  );
  return {
    teacher_designations: teachers.flatMap(({ id, designations }) =>
      (designations ?? '')
        .split(' | ')
        .filter(Boolean)
        .map((name, place) => ({ teacher_id: id, place, key: designationKeyOf(name), name })),
    ),
    officers: chosen
      .filter(({ subsection }) => !subsection)
      .flatMap((section) => {
        const members = enrollments.filter(
          ({ section_id, exit_type }) => section_id === section.id && !exit_type,
        );
        return classPositions.slice(0, members.length).map((position, index) => ({
          body: 'section',
          scope_id: section.id,
          school_year_id: section.school_year_id,
          position,
          person_id: members[index]?.learner_id ?? 0,
        }));
      }),
  };
}
