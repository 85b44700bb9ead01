import type { AnecdotalOptions } from './records';

/** Who may receive the records of a class: some of the guidance staff answer for a part of the school alone. */
export const receiversFor = <Person extends Pick<AnecdotalOptions['guidance_staff'][number], 'sections'>>(
  staff: readonly Person[],
  section: number,
): Person[] => staff.filter(({ sections }) => !sections || sections.includes(section));
