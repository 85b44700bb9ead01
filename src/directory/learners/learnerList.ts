/*
 * Describes the learner list to the shared record pages: its filters, their choices, the query for
 * the server and the words for removal. The functions below work on the loaded records and change
 * none of them: `arrangeLearners` narrows and orders, `learnersHere` sets aside those who left,
 * and the rest counts. The subsection is filtered here, the other filters are sent with the query.
 */
import { groupedBy } from '@/app/groupedBy';
import type { SortState } from '@/app/ui/table/DirectorySortHeader';
import { personSortColumns, sortPeople } from '../people';
import { sexKey, subsectionName } from '../recordRules';
import type { ChartData, Learner } from '../records';
import type { Figure } from '../records/figures';
import { gradeField, listField } from '../records/filterFields';
import type { ListOf, RecordTexts } from '../records/useRecordList';
import { withoutRepeats } from '../records/withoutRepeats';
import { leaverRemark } from '../roster/removal';
import { countsOf, hasFlags } from './demographics';

/**
 * An empty string means that a filter isn't set. The keys also define `LearnerFilters`, so a new
 * filter starts here.
 */
const noFilters = {
  search: '',
  grade: '',
  history: '',
  section_id: '',
  subsection: '',
  sex: '',
  status: '',
  ip_status: '',
  four_ps_status: '',
  alive_status: '',
  sned_status: '',
  muslim_status: '',
};
export type LearnerFilters = typeof noFilters;

/**
 * The first of each pair must be a key of the filters; the checkboxes use it to read and change
 * the value.
 */
export const learnerConditions = [
  ['ip_status', 'Indigenous Peoples (IP)'],
  ['four_ps_status', '4Ps beneficiary'],
  ['alive_status', 'ALIVE learner'],
  ['sned_status', 'SNED recipient'],
  ['muslim_status', 'Muslim learner'],
] as const;

export const learnerList: ListOf<Learner, LearnerFilters> = {
  // The first of these texts is the learner's name, on which the removal message and the row
  // actions of the page rely.
  textsOf: (learner) => personSortColumns(learner, 'students') as RecordTexts,
  removal: (learner) => ({
    // The list may be that of another year.
    text: `Deactivate this student? It also takes them off the class list of the present school year.${leaverRemark(learner)}`,
    done: `${learnerList.textsOf(learner)[0]} is no longer listed, except in school years that are over.`,
  }),
  noFilters,
  fields: {
    grade: {
      ...gradeField,
      // Who doesn't manage all records finds the learners of the own sections.
      choices(options, filters) {
        const { can_manage_records, sections, grade_levels } = options;
        // A reader with sections in grades 7 and 8 is offered those two, even if the school has
        // grades 7 to 12.
        const isOffered = (level: number) =>
          can_manage_records || sections.some(({ grade_level }) => grade_level === level);
        const own = grade_levels.filter(({ level }) => isOffered(level));
        return gradeField.choices({ ...options, grade_levels: own }, filters);
      },
      clears: ['section_id', 'subsection'],
    },
    history: {
      label: 'Record period',
      blank: 'Current school year',
      choices: () => [{ value: 'yes', label: 'All records since 2021' }],
      clears: ['section_id', 'subsection', 'status'],
      forManagers: true,
    },
    section_id: {
      label: 'Section',
      blank: 'All sections',
      // With no grade chosen, all sections are offered. The grade is compared as text because the
      // filter holds '7', not 7.
      choices: ({ sections }, { grade }) =>
        sections
          .filter(({ grade_level }) => !grade || String(grade_level) === grade)
          .map(({ id, section_name }) => ({ value: String(id), label: section_name })),
    },
    subsection: {
      label: 'Subsection',
      blank: 'All subsections',
      // Sections of different names can share a subsection, so the set keeps each once; sections
      // without one give an empty name and are dropped.
      choices: ({ sections }) =>
        [...new Set(sections.map(({ section_name }) => subsectionName(section_name)).filter(Boolean))].map(
          (name) => ({ value: name, label: name }),
        ),
    },
    sex: listField('Sex', 'All', 'sex'),
    status: listField('Status', 'All statuses', 'enrollment'),
  },
  ticks: learnerConditions,
  // Translates the filters into the server's names. `subsection` is taken out because
  // `arrangeLearners` applies it, and `history` becomes a boolean: 'yes' gives true, '' gives
  // false.
  query: ({ grade, history, subsection: _here, alive_status, ...filters }) => ({
    ...filters,
    grade_level: grade,
    history: history !== '',
    als_status: alive_status,
  }),
};

/** Boys first, whatever the order. */
export function arrangeLearners(
  learners: readonly Learner[],
  { subsection }: LearnerFilters,
  sort: SortState,
): Learner[] {
  const kept = withoutRepeats(learners).filter(
    ({ section_name }) => !subsection || subsectionName(section_name) === subsection,
  );
  const rankOf = ({ sex }: Learner) => ({ male: 0, female: 1, '': 2 })[sexKey(sex)];
  // The sort by sex comes last and is stable, so the order that the reader chose survives within
  // each group. The other way round, it would mix the groups again. Learners of unspecified sex
  // come at the end.
  return sortPeople(kept, 'students', sort).toSorted((one, other) => rankOf(one) - rankOf(other));
}

/** The list also names who has left; who counts as a learner is the same on every page and paper. */
export const learnersHere = (learners: readonly Learner[], { history, status }: LearnerFilters) =>
  history || status ? learners : learners.filter(({ has_left }) => !has_left);

export function learnerFigures(
  learners: readonly Learner[],
  filters: LearnerFilters,
  canSeeConditions: boolean,
): Figure[] {
  const { history } = filters;
  const here = learnersHere(learners, filters);
  const { total, male, female } = countsOf(here);
  // Counts the learners whose flags are known, so these aren't null. If 30 of 40 have flags and 6
  // of them are IP, the figure is 6, whereas counting all 40 would give null.
  const { ip, fourPs, both } = countsOf(here.filter(hasFlags));
  const count = (test: (learner: Learner) => boolean) => learners.filter(test).length;
  const conditions: Figure[] = [
    { label: 'IP learners', value: ip ?? 0, filters: { ip_status: 'yes' } },
    { label: '4Ps beneficiaries', value: fourPs ?? 0, filters: { four_ps_status: 'yes' } },
    { label: 'IP and 4Ps', value: both ?? 0, filters: { ip_status: 'yes', four_ps_status: 'yes' } },
  ];
  // 'Left' appears only when someone was set aside: 42 listed and 40 still here give 2. The
  // conditions are left out for a reader who may not see them.
  return [
    { label: 'Learners', value: total },
    history
      ? { label: 'Login enabled', value: count(({ account_active }) => Number(account_active) === 1) }
      : { label: 'LIS linked', value: count(({ lis_synced_at }) => Boolean(lis_synced_at)) },
    { label: 'Male', value: male },
    { label: 'Female', value: female },
    ...(here.length < learners.length ? [{ label: 'Left', value: learners.length - here.length }] : []),
    ...(canSeeConditions ? conditions : []),
  ];
}

export function learnersByGrade(learners: readonly Learner[]): ChartData {
  // A learner without a grade is counted under 'Grade Unknown' rather than dropped, so the bars
  // add up to the whole list.
  const byGrade = groupedBy(learners, ({ grade_level }) => `Grade ${grade_level ?? 'Unknown'}`);
  // The numeric comparison puts 'Grade 7' before 'Grade 10'; by letters alone, 10 would come
  // first.
  return [...byGrade]
    .map(([label, { length: total }]) => ({ label, total }))
    .sort((one, other) => one.label.localeCompare(other.label, 'en', { numeric: true }));
}
