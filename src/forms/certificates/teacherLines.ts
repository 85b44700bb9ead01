import type { LacItem } from './records';

type Teacher = Pick<
  LacItem,
  'position' | 'designation' | 'designations' | 'coordinatorships' | 'subject_areas' | 'major_specialization'
>;

const isCoordinator = (text: string) => /coordinator/i.test(text);
const isClassAdviser = (text: string) => /class\s+adviser/i.test(text);

/** Records hold several designations in one text, and some twice. */
function singly(texts: readonly string[]): string[] {
  const found = new Map<string, string>();
  for (const text of texts.flatMap((entry) => entry.split(/[|,;]/)).map((entry) => entry.trim())) {
    if (text) found.set(text.toLowerCase(), text);
  }
  return [...found.values()];
}

function departmentOf({ subject_areas, major_specialization }: Teacher): string {
  const area = subject_areas?.[0] || major_specialization;
  if (!area) return 'Subject area not recorded';
  return /department/i.test(area) ? area : `${area} Department`;
}

/** The lines below a teacher's name: post and department, what they coordinate, and what else they are. */
export function teacherLines(teacher: Teacher) {
  const designations = singly(teacher.designations ?? [teacher.designation ?? '']);
  return {
    position: `${teacher.position || 'Teacher'} | ${departmentOf(teacher)}`,
    coordinatorships: singly(teacher.coordinatorships ?? designations).filter(isCoordinator),
    otherDesignations: designations.filter((text) => !isCoordinator(text) && !isClassAdviser(text)),
  };
}
