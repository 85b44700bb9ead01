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

export const sexLabel = (sex: string | null | undefined) =>
  ({ male: 'Male', female: 'Female', '': 'Unspecified' })[sexKey(sex)];

/** Flags come as 1, "1" or true. */
export const isTruthyFlag = (flag: unknown) => flag === true || flag === 1 || flag === '1';

export type DemographicCounts = {
  total: number;
  male: number;
  female: number;
  ip: number;
  fourPs: number;
  both: number;
};

export function countsOf(rows: readonly DemographicRow[]): DemographicCounts {
  const count = (test: (row: DemographicRow) => boolean) => rows.filter(test).length;
  const isIp = (row: DemographicRow) => isTruthyFlag(row.is_ip_learner);
  const is4ps = (row: DemographicRow) => isTruthyFlag(row.is_4ps);
  return {
    total: rows.length,
    male: count(({ sex }) => sexLabel(sex) === 'Male'),
    female: count(({ sex }) => sexLabel(sex) === 'Female'),
    ip: count(isIp),
    fourPs: count(is4ps),
    both: count((row) => isIp(row) && is4ps(row)),
  };
}

type Group = { grade: number; section: string; subsection: string; counts: DemographicCounts };

/** The counts of each section and subsection, by grade and name. */
export function groupsOf(rows: readonly DemographicRow[]): Group[] {
  const groups = groupedBy(rows, ({ grade_level, section_name }) =>
    JSON.stringify([
      Number(grade_level ?? 0),
      sectionBaseName(section_name) || 'Unassigned',
      subsectionName(section_name) || '—',
    ]),
  );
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
  grade?: string;
  section?: string;
  subsection?: string;
  sex?: string;
  ip_status?: string;
  four_ps_status?: string;
  alive_status?: string;
  sned_status?: string;
  muslim_status?: string;
};

const flagLabels = [
  ['ip_status', 'IP'],
  ['four_ps_status', '4Ps'],
  ['alive_status', 'ALIVE'],
  ['sned_status', 'SNED'],
  ['muslim_status', 'Muslim'],
] as const;

/** Which learners the report is about. */
export function scopeLine(filters: DemographicFilters, sectionName = '', search = ''): string {
  const { grade, section, subsection, sex } = filters;
  const parts = [
    grade && `Grade ${grade}`,
    section && `Section ${sectionName || section}`,
    subsection && `Subsection ${subsection}`,
    sex,
    search && `Search: ${search}`,
    ...flagLabels.map(([name, label]) => filters[name] && `${label}: ${filters[name]}`),
  ].filter(Boolean);
  return parts.join(' · ') || 'All authorized learners';
}
