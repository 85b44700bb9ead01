/*
 * Holds the rules by which learners are counted and grouped for the report, and words the filters
 * that chose them. `countsOf` is the base: `groupsOf` splits the rows and calls it for each part.
 * Flags that the reader isn't told remain apart from flags that aren't set throughout, so an
 * unknown number doesn't pass for zero.
 */
import { groupedBy } from '@/app/groupedBy';
import { sectionBaseName, sexKey, subsectionName } from '../recordRules';
import type { Learner } from '../records';

export type DemographicRow = Pick<
  Learner,
  | 'id'
  | 'lastname'
  | 'firstname'
  | 'middlename'
  | 'suffix'
  | 'lrn'
  | 'sex'
  | 'grade_level'
  | 'section_name'
  | 'is_ip_learner'
  | 'is_4ps'
>;

/**
 * A value that `sexKey` reads as neither male nor female comes back as '' and gets a label of its
 * own, so the learner isn't lost from the roster.
 */
export const sexLabel = (sex: string | null | undefined) =>
  ({ male: 'Male', female: 'Female', '': 'Unspecified' })[sexKey(sex)];

/** Flags come as 1, "1" or true. */
export const isTruthyFlag = (flag: unknown) => flag === true || flag === 1 || flag === '1';

/** An adviser's list has learners of other classes, of whom the flags aren't told. */
export const hasFlags = ({ is_ip_learner, is_4ps }: DemographicRow) =>
  is_ip_learner !== undefined && is_4ps !== undefined;

export type DemographicCounts = {
  total: number;
  male: number;
  female: number;
  /** These three are null where they aren't known of every learner. */
  ip: number | null;
  fourPs: number | null;
  both: number | null;
};

export function countsOf(rows: readonly DemographicRow[]): DemographicCounts {
  const count = (test: (row: DemographicRow) => boolean) => rows.filter(test).length;
  // With 40 rows of which one lacks a flag, the total is 40 but `ip`, `fourPs` and `both` are
  // null. An empty list passes the check, so its flag counts are 0.
  const isKnown = rows.every(hasFlags);
  const countFlags = (test: (row: DemographicRow) => boolean) => (isKnown ? count(test) : null);
  const isIp = (row: DemographicRow) => isTruthyFlag(row.is_ip_learner);
  const is4ps = (row: DemographicRow) => isTruthyFlag(row.is_4ps);
  return {
    total: rows.length,
    male: count(({ sex }) => sexLabel(sex) === 'Male'),
    female: count(({ sex }) => sexLabel(sex) === 'Female'),
    ip: countFlags(isIp),
    fourPs: countFlags(is4ps),
    both: countFlags((row) => isIp(row) && is4ps(row)),
  };
}

type Group = { grade: number; section: string; subsection: string; counts: DemographicCounts };

/** The counts of each section and subsection, by grade and name. */
export function groupsOf(rows: readonly DemographicRow[]): Group[] {
  // The key is text because two arrays with the same contents wouldn't be equal as keys. 'Rizal
  // (STEM)' in grade 12 gives [12,"Rizal","STEM"]. A missing grade becomes 0, which sorts first
  // and which the report shows as a dash.
  const groups = groupedBy(rows, ({ grade_level, section_name }) =>
    JSON.stringify([
      Number(grade_level ?? 0),
      sectionBaseName(section_name) || 'Unassigned',
      subsectionName(section_name) || '—',
    ]),
  );
  // Parsing the key gives back the grade as a number, so grade 9 comes before grade 10; as text it
  // would come after.
  return [...groups]
    .map(([key, members]) => {
      const [grade, section, subsection] = JSON.parse(key) as [number, string, string];
      return { grade, section, subsection, counts: countsOf(members) };
    })
    .sort(
      (one, other) =>
        one.grade - other.grade ||
        one.section.localeCompare(other.section) ||
        one.subsection.localeCompare(other.subsection),
    );
}

export type DemographicFilters = {
  /** Set for the records of all years. */
  history?: string;
  grade?: string;
  section?: string;
  subsection?: string;
  sex?: string;
  status?: string;
  ip_status?: string;
  four_ps_status?: string;
  alive_status?: string;
  sned_status?: string;
  muslim_status?: string;
};

/**
 * The constant types let each first name be used as a key of the filters without a cast.
 */
const flagLabels = [
  ['ip_status', 'IP'],
  ['four_ps_status', '4Ps'],
  ['alive_status', 'ALIVE'],
  ['sned_status', 'SNED'],
  ['muslim_status', 'Muslim'],
] as const;

/** Which learners the report is about. */
export function scopeLine(filters: DemographicFilters, sectionName = '', search = ''): string {
  // `history` is left out here on purpose of the layout: the report names it in the line of the
  // period.
  const { grade, section, subsection, sex, status } = filters;
  // Unset filters are '' or undefined and fall out at the end. Section '12' reads 'Section Rosal'
  // when that name is given, and 'Section 12' when it isn't.
  const parts = [
    grade && `Grade ${grade}`,
    section && `Section ${sectionName || section}`,
    subsection && `Subsection ${subsection}`,
    sex,
    status && `Status: ${status.replaceAll('_', ' ')}`,
    search && `Search: ${search}`,
    ...flagLabels.map(([name, label]) => filters[name] && `${label}: ${filters[name]}`),
  ].filter(Boolean);
  return parts.join(' · ') || 'All authorized learners';
}
