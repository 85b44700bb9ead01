import { partOrNone, surnameOrNone } from '@/app/personNames';
import { finderOf } from '@/app/textSearch';

/** What any learner record of the server may say about name and sex. */
export type LearnerIdentity = {
  lastname?: string | null;
  last_name?: string | null;
  firstname?: string | null;
  first_name?: string | null;
  middlename?: string | null;
  middle_name?: string | null;
  middle_initial?: string | null;
  suffix?: string | null;
  name?: string | null;
  sex?: string | null;
  gender?: string | null;
};

type SexGroup = 'MALE' | 'FEMALE';

type Text = string | null | undefined;
type Learners<T> = readonly T[] | null | undefined;

const firstText = (...texts: Text[]) => texts.map((text) => text?.trim()).find(Boolean) ?? '';

export function capitalizeName(text: Text): string {
  return (text ?? '')
    .toLowerCase()
    .replace(/(^|[\s.'’-])(\p{L})/gu, (_, before: string, letter: string) => before + letter.toUpperCase())
    .replace(/ (?:Ii|Iii|Iv)$/, (suffix) => suffix.toUpperCase());
}

/** The name by which learners are listed: DELA PAZ, Ana Luz Reyes JR */
export function learnerSortName(learner: LearnerIdentity): string {
  const last = surnameOrNone(firstText(learner.lastname, learner.last_name)).toUpperCase();
  const first = firstText(learner.firstname, learner.first_name);
  if (!last && !first) return fromDisplayName(firstText(learner.name));
  const middle = partOrNone(firstText(learner.middlename, learner.middle_name, learner.middle_initial));
  const suffix = partOrNone(learner.suffix).toUpperCase();
  const given = [capitalizeName(first), capitalizeName(middle), suffix].filter(Boolean).join(' ');
  return [last, given].filter(Boolean).join(', ');
}

function fromDisplayName(name: string): string {
  const comma = name.indexOf(',');
  if (comma < 0) return capitalizeName(name);
  return `${name.slice(0, comma).trim().toUpperCase()}, ${capitalizeName(name.slice(comma + 1).trim())}`;
}

export function sexOf(learner: LearnerIdentity): string {
  return firstText(learner.sex, learner.gender).toUpperCase();
}

export function sexGroupOf(learner: LearnerIdentity): SexGroup {
  return sexOf(learner).startsWith('M') ? 'MALE' : 'FEMALE';
}

/** The two groups of the printed records, in the order given; only `sex` counts here, not `gender`. */
export function splitBySex<T extends Pick<LearnerIdentity, 'sex'>>(learners: Learners<T>) {
  const groups: Record<SexGroup, T[]> = { MALE: [], FEMALE: [] };
  for (const learner of learners ?? []) groups[sexGroupOf({ sex: learner.sex })].push(learner);
  return groups;
}

const byName = new Intl.Collator('en', { sensitivity: 'base' });

/** A sorted copy, boys first, as the school's paper registers list a class. */
export function sortLearnersMaleFirst<T extends LearnerIdentity>(learners: Learners<T>): T[] {
  return (learners ?? [])
    .map((learner) => ({
      learner,
      rank: sexGroupOf(learner) === 'MALE' ? 0 : 1,
      name: learnerSortName(learner),
    }))
    .sort((a, b) => a.rank - b.rank || byName.compare(a.name, b.name))
    .map(({ learner }) => learner);
}

/** The learners whose name or LRN holds the text. */
export function findLearners<T extends { name: string; lrn?: string | null }>(
  learners: readonly T[],
  search: string,
): T[] {
  const matches = finderOf(search);
  return learners.filter(({ name, lrn }) => matches(name, lrn));
}

/** The group heading to draw above the learner at this place of the list, or nothing. */
export function sexGroupHeaderAt(learners: readonly LearnerIdentity[], index: number): SexGroup | '' {
  const learner = learners[index];
  if (!learner) return '';
  const group = sexGroupOf(learner);
  const previous = learners[index - 1];
  return previous && sexGroupOf(previous) === group ? '' : group;
}
