/** The official reasons for absence and dropping out. The code before the first space is what the server stores. */
export const sf2AbsenceReasons = [
  'a.1 Had to take care of siblings',
  'a.2 Early marriage/pregnancy',
  'a.3 Parents’ attitude toward schooling',
  'a.4 Family problems',
  'b.1 Illness',
  'b.2 Over-age',
  'b.3 Death',
  'b.4 Drug abuse',
  'b.5 Poor academic performance',
  'b.6 Lack of interest/Distractions',
  'b.7 Hunger/Malnutrition',
  'c.1 Teacher factor',
  'c.2 Physical condition of classroom',
  'c.3 Peer influence',
  'd.1 Distance between home and school',
  'd.2 Armed conflict, including tribal wars and clan feuds',
  'd.3 Calamities/Disasters',
  'e.1 Child labor, work',
  'f. Others (Specify)',
] as const;

/** b.1 for "b.1 Illness", f for "f. Others (Specify)" */
export function sf2ReasonCode(reason: string): string {
  return reason.replace(/\.? .*$/, '');
}

const reasonAtStart = /^([a-e]\.\d+|f\.)(?=\s|$)/i;

/** The remarks of a learner's month with reasons cut down to their codes and repetitions left out. */
export function shortenSf2Remarks(remarks: string | null | undefined): string {
  const parts = (remarks ?? '').split(';').map((part) => part.trim());
  const short = parts.filter(Boolean).map((part) => reasonAtStart.exec(part)?.[0] ?? part);
  return [...new Set(short)].join(', ');
}
