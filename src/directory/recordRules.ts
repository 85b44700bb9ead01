/** Rules of names and keys that the school server shares. */

type Text = string | null | undefined;

const normal = (text: Text) => (text ?? '').trim().toLowerCase();

/** "male", "female", or nothing for anything else. */
export function sexKey(value: Text): 'male' | 'female' | '' {
  const text = normal(value);
  if (text === 'm' || text === 'male') return 'male';
  return text === 'f' || text === 'female' ? 'female' : '';
}

/** "Aurora" of "Aurora (STEM)". */
export function sectionBaseName(name: Text): string {
  return (name ?? '').replace(/\s*\([^)]*\)\s*$/, '').trim();
}

/** "STEM" of "Aurora (STEM)". */
export function subsectionName(name: Text): string {
  return /\(([^)]+)\)\s*$/.exec(name ?? '')?.[1]?.trim() ?? '';
}

/** What a section has in common with its subsections, and with no other section of the year. */
export function sectionFamilyKey({
  grade_level_id,
  grade_level,
  section_name,
}: {
  grade_level_id?: number | null;
  grade_level?: number | null;
  section_name?: Text;
}): string {
  return `${grade_level_id || grade_level}:${sectionBaseName(section_name).toLowerCase()}`;
}

/** The age in whole years, for display. */
export function ageInYears(birthdate: Text, today: string): string {
  const [born] = /^\d{4}-\d{2}-\d{2}/.exec(birthdate ?? '') ?? [];
  if (!born) return '—';
  const hadBirthday = today.slice(5) >= born.slice(5);
  const age = Number(today.slice(0, 4)) - Number(born.slice(0, 4)) - (hadBirthday ? 0 : 1);
  return age >= 0 && age <= 129 ? String(age) : '—';
}

const abbreviations = new Map(
  ['PTA', 'GPTA', 'GLPTA', 'HRPTA', 'TLE', 'TVL', 'GCash'].map((word) => [word.toLowerCase(), word]),
);

/** GPTA vice president of `gpta_vice_president` */
export function codeWords(code: string): string {
  return code.replaceAll('_', ' ').replace(/\p{L}+/gu, (word) => abbreviations.get(word) ?? word);
}

/** Vice President of `vice_president` */
export function titleCaseText(code: string): string {
  return codeWords(code).replace(/(^|\s)\p{L}/gu, (letter) => letter.toUpperCase());
}

type CatalogEntry = { key: string; name: string };

/** The catalogue's key of a designation; one that it doesn't know is "other". */
export function designationKey(name: Text, catalog: readonly CatalogEntry[] = []): string {
  return catalog.find((entry) => normal(entry.name) === normal(name))?.key ?? 'other';
}

const subjectAreaKeys: Record<string, string> = {
  english: 'english',
  filipino: 'filipino',
  math: 'mathematics',
  mathematics: 'mathematics',
  science: 'science',
  'araling panlipunan': 'araling_panlipunan',
  'edukasyon sa pagpapakatao': 'values_education',
  esp: 'values_education',
  mapeh: 'mapeh',
  'technology and livelihood education': 'tle_techpro',
  'technical-vocational-livelihood': 'tle_techpro',
};

export function subjectAreaKey(name: Text): string {
  const key = normal(name);
  return Object.hasOwn(subjectAreaKeys, key) ? (subjectAreaKeys[key] ?? '') : '';
}
