import type { TeachingLoad } from './types';

export const namesWithoutGrades = ['ARAL', 'ARAL PROGRAM', 'HOMEROOM', 'HOME ROOM'];
export const codesWithoutGrades = ['ARAL', 'K12_HR', 'HOMEROOM'];

const inCapitals = (text: string | null | undefined) => (text ?? '').trim().toUpperCase();

/** Homeroom and the learning-recovery program are taught, but have no class record. */
export function isGradedLoad({ subject }: Pick<TeachingLoad, 'subject'>): boolean {
  return (
    !namesWithoutGrades.includes(inCapitals(subject?.name)) &&
    !codesWithoutGrades.includes(inCapitals(subject?.code))
  );
}
