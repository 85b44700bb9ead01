/** The official reasons for absence by their codes, as School Form 2 prints them. */
export const absenceReasons: Record<string, string> = {
  'a.1': 'a.1 Had to take care of siblings',
  'a.2': 'a.2 Early marriage/pregnancy',
  'a.3': 'a.3 Parents’ attitude toward schooling',
  'a.4': 'a.4 Family problems',
  'b.1': 'b.1 Illness',
  'b.2': 'b.2 Over-age',
  'b.3': 'b.3 Death',
  'b.4': 'b.4 Drug abuse',
  'b.5': 'b.5 Poor academic performance',
  'b.6': 'b.6 Lack of interest/Distractions',
  'b.7': 'b.7 Hunger/Malnutrition',
  'c.1': 'c.1 Teacher factor',
  'c.2': 'c.2 Physical condition of classroom',
  'c.3': 'c.3 Peer influence',
  'd.1': 'd.1 Distance between home and school',
  'd.2': 'd.2 Armed conflict, including tribal wars and clan feuds',
  'd.3': 'd.3 Calamities/Disasters',
  'e.1': 'e.1 Child labor, work',
  f: 'f. Others (Specify)',
};

/** The official reason that a remark of a period names, if it names one. */
export function reasonIn(remark: string | null): string | null {
  const code = /^([a-e]\.\d+|f)\.?(?=\s|$)/.exec(remark ?? '')?.[1];
  return (code && absenceReasons[code]) || null;
}
