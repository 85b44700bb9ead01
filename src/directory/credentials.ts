import type { EducationCredential } from './records';

type Level = EducationCredential['level'];

export const credentialLevels: readonly { level: Level; label: string; highest: string }[] = [
  { level: 'undergraduate', label: 'Undergraduate degree', highest: 'Undergraduate' },
  { level: 'masters', label: 'Master’s degree', highest: 'Masters' },
  { level: 'doctorate', label: 'Doctorate degree', highest: 'Doctorate' },
];

export const blankCredential = (level: Level): EducationCredential => ({
  level,
  degree: '',
  major: '',
  progress: 'completed',
  units_earned: '',
});

/** A list, or the text in which older records keep it; what can't be read is no background. */
export function parseCredentials(value: unknown): EducationCredential[] {
  if (Array.isArray(value)) return value;
  if (typeof value !== 'string') return [];
  try {
    const read: unknown = JSON.parse(value);
    return Array.isArray(read) ? read : [];
  } catch {
    return [];
  }
}

/** Undergraduate, Masters or Doctorate for older free texts; what says neither stays as it is. */
export function normalizeDegreeLevel(value: string | null | undefined): string {
  const text = (value ?? '').trim();
  if (/doctor|ed\.?d|ph\.?d/i.test(text)) return 'Doctorate';
  if (/master/i.test(text)) return 'Masters';
  return /undergrad|college|bachelor/i.test(text) ? 'Undergraduate' : text;
}

const rankOf = (highest: string) => credentialLevels.findIndex((entry) => entry.highest === highest) + 1;

/** The highest education after a credential of the level was added, when that raises it. */
export function raisedBy(level: Level, highest: string): string | null {
  const name = credentialLevels.find((entry) => entry.level === level)?.highest ?? '';
  return rankOf(name) > rankOf(highest) ? name : null;
}

/** Whether every degree of the level is named and finished, or has units to show. */
export function credentialLevelComplete(value: unknown, level: Level): boolean {
  const entries = parseCredentials(value).filter((entry) => entry.level === level);
  return (
    entries.length > 0 &&
    entries.every(
      ({ degree, progress, units_earned }) =>
        (degree ?? '').trim() !== '' &&
        (level === 'undergraduate' ||
          progress === 'completed' ||
          progress === 'cars' ||
          Number(units_earned) > 0),
    )
  );
}

// National certificates

export const nationalCertificatesByArea: Record<string, string[]> = {
  'Home Economics': [
    'Bread and Pastry Production NC II',
    'Food and Beverage Services NC II',
    'Dressmaking NC II',
    'Tailoring NC II',
    'Cookery NC II',
    'Housekeeping Services NC II',
    'Front Office Services NC II',
  ],
  'Industrial Arts': [
    'Shielded Metal Arc Welding NC II',
    'Automotive Servicing NC II',
    'Driving NC II',
    'Electrical Installation and Maintenance NC II',
    'Plumbing NC II',
    'Masonry NC II',
  ],
  'Information and Communications Technology': ['Computer Systems Servicing NC II'],
  'Accountancy, Business, and Management': ['Bookkeeping NC III'],
};

const tidy = (names: readonly string[]) => [...new Set(names.map((name) => name.trim()).filter(Boolean))];

export const splitList = (text: string | null | undefined) => tidy((text ?? '').split(/[\n\r,;|]/));
export const joinUnique = (names: readonly string[]) => tidy(names).join(', ');

/** The name as it is kept, or what is wrong with it. */
export function customCertificate(
  typed: string,
  selected: readonly string[],
): { name: string } | { problem: string } {
  const name = typed
    .replace(/\s+/g, ' ')
    .trim()
    .replace(
      /( NC)[ -]*([1-4IV]+)$/i,
      (_, nc, level) => `${nc} ${['I', 'II', 'III', 'IV'][level - 1] ?? level}`,
    );
  // The certificates are kept in one text, with commas between them.
  if (!/^[^,;|]{2,140} NC (I|II|III|IV)$/i.test(name)) {
    return { problem: 'Enter a certificate name ending in NC I, NC II, NC III, or NC IV.' };
  }
  return selected.some((known) => known.toLowerCase() === name.toLowerCase())
    ? { problem: 'This certificate is already selected.' }
    : { name };
}
