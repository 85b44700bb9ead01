/*
 * Sorts subjects into kinds by testing the text of their category and type against an ordered list
 * of patterns. The badge and the check for specialized subjects both rest on that one lookup, so
 * they agree; the check for a schedule entry starts from it and accepts more.
 */
import { BookOpen, Cpu, Layers, type LucideIcon } from 'lucide-react';
import { entrySubject, type ProgramSubject, type ScheduleEntry } from './programEntries';

type Kind = { label: string; icon: LucideIcon; specialized?: boolean };

/**
 * Patterns have to be in lower case: the text is lowered before the test, and they carry no `i`
 * flag.
 */
type KindRule = Kind & { pattern: RegExp };

/** The first that fits names the subject. */
const kinds: readonly KindRule[] = [
  { label: 'TLE', pattern: /\btle\b|technology.?and.?livelihood/, icon: Cpu, specialized: true },
  { label: 'TVL', pattern: /\btvl\b|technical.?vocational.?livelihood/, icon: Cpu, specialized: true },
  { label: 'TechPro', pattern: /tech-?pro|technical.?professional/, icon: Cpu, specialized: true },
  { label: 'Work immersion', pattern: /work.?immersion/, icon: Cpu, specialized: true },
  {
    label: 'Academic elective',
    pattern: /academic.?elective|elective.?field/,
    icon: Cpu,
    specialized: true,
  },
  { label: 'Specialized', pattern: /specialized|elective|immersion/, icon: Cpu, specialized: true },
  { label: 'Applied', pattern: /applied/, icon: Layers },
  { label: 'Academic', pattern: /academic/, icon: BookOpen },
];

const core: Kind = { label: 'Core', icon: BookOpen };

/** The category and type of a subject, as the rules on kinds read them. */
export function subjectKindText(subject: ProgramSubject | null | undefined): string {
  // Without a subject this is a single space, which fits no pattern and so ends as Core.
  return `${subject?.category ?? ''} ${subject?.subject_type ?? ''}`.toLowerCase();
}

function kindOf(subject: ProgramSubject | null | undefined): Kind {
  const text = subjectKindText(subject);
  // Order matters: `academic elective` also fits the patterns of Specialized and Academic, but the
  // earlier rule wins.
  return kinds.find(({ pattern }) => pattern.test(text)) ?? core;
}

export function subjectKindBadge(subject?: ProgramSubject | null): { label: string; icon: LucideIcon } {
  const { label, icon } = kindOf(subject);
  return { label, icon };
}

export function isSpecializedProgramSubject(subject?: ProgramSubject | null): boolean {
  return kindOf(subject).specialized ?? false;
}

/** Wider than the kinds: any subject that part of a class has while the others have another. */
export function isSpecializedEntry(entry: ScheduleEntry): boolean {
  const subject = entrySubject(entry);
  // The word `technical` alone fits no kind, so `technical drawing` has the Core badge and still
  // counts as specialized here.
  return isSpecializedProgramSubject(subject) || subjectKindText(subject).includes('technical');
}
