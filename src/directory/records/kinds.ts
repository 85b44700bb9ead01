/*
 * Describes each kind of directory record as data, so that one page can serve them all. For a
 * kind, `query` turns the filters into request parameters, `arrange` narrows and orders the
 * records at hand, and `texts`, `tiles` and `chart` give what is shown of them. A filter may act
 * in the query, in `arrange` or in both, so a new one has to be wired into at least one of them.
 * The kinds keep no state; `directoryKinds` at the end gathers them by type.
 */
import type { SortState } from '@/app/ui/table/DirectorySortHeader';
import { directoryEntityFields, directoryOptionLists } from '../entityFields';
import { personSortColumns, sortPeople } from '../people';
import { sexKey, subsectionName } from '../recordRules';
import type { ChartData, DirectoryRecords, DirectoryType, Learner, Section, Subject } from '../records';
import { isTruthyFlag } from './demographics';
import { type FilterField, type FilterName, type Filters, filterFields } from './filters';
import { adviserOf, spaced, subjectCategoryGroup, termsText } from './recordDetails';

type Texts = [name: string, reference: string, assignment: string, details: string];
/** A figure over the list; one with conditions filters by them, others show the records behind it. */
export type Tile = { label: string; value: number; note?: string; conditions?: Partial<Filters> };
/**
 * Written out because the endings differ. Labels missing here, such as "Male" or "Capacity", stay
 * as they are beside a 1.
 */
const singulars: Record<string, string> = {
  Sections: 'Section',
  Learners: 'Learner',
  Rooms: 'Room',
  Laboratories: 'Laboratory',
  Workshops: 'Workshop',
  Teachers: 'Teacher',
  'IP learners': 'IP learner',
  '4Ps beneficiaries': '4Ps beneficiary',
};
/** What stands beside the figure: "2 Workshops", "1 Workshop". */
export const nameBeside = ({ label, value }: Tile) => (value === 1 && singulars[label]) || label;

/**
 * Counts and chart data share one record, so readers must convert what they take: see `counts` and
 * `chartOf`.
 */
type Summary = Record<string, number | ChartData | undefined>;

/** All that the directory page knows of a kind of record. */
export type DirectoryKind<Type extends DirectoryType> = {
  type: Type;
  title: string;
  singular: string;
  eyebrow: string;
  about: string;
  /** The view that it opens with; people are best read as a list. */
  view: 'cards' | 'list';
  /** Whether the other view is offered too. */
  hasCards: boolean;
  /**
   * Pairs, because the filter and its field may go by different names, and because their order
   * counts.
   */
  filters: [name: FilterName, field: FilterField][];
  query(filters: Filters): Record<string, string | boolean | undefined>;
  texts(record: DirectoryRecords[Type]): Texts;
  /** Further filters and the order, both by what is already here. */
  arrange(records: DirectoryRecords[Type][], filters: Filters, sort: SortState): DirectoryRecords[Type][];
  tiles(
    summary: Summary,
    shown: DirectoryRecords[Type][],
    given: { canSeeConditions: boolean; filters: Filters },
  ): Tile[];
  chart(summary: Summary, shown: DirectoryRecords[Type][]): { title: string; data: ChartData };
};

/**
 * Spread first in each kind, so that a kind can put its own texts over these, as the sections do.
 */
const shared = {
  eyebrow: 'Shared Nimbra master data',
  about: 'Search and maintain authorized records without duplicating the central Nimbra database.',
};
/**
 * `names` maps a key of the summary to its label. A count that is missing shows as 0: `{ rooms: 12
 * }` gives Rooms 12 and Capacity 0.
 */
const counts = (summary: Summary, names: Record<string, string>): Tile[] =>
  Object.entries(names).map(([name, label]) => ({ label, value: Number(summary[name] ?? 0) }));
const chartOf = (data: unknown) => (Array.isArray(data) ? (data as ChartData) : []);

const sections: DirectoryKind<'sections'> = {
  ...shared,
  ...directoryEntityFields.sections,
  type: 'sections',
  eyebrow: 'School directory · Student governance',
  about:
    'Maintain class sections, advisers, rooms, learners, and accountable classroom officers in one workspace.',
  view: 'cards',
  hasCards: true,
  filters: [['grade', filterFields.grade]],
  query: ({ search, grade }) => ({ search, grade_level: grade }),
  texts: (section) => [
    section.section_name,
    section.grade_name ?? '',
    adviserOf(section),
    section.room_name ?? '',
  ],
  // Grade and search are both in the query, so the records keep the order they came in.
  arrange: (records) => records,
  tiles: (summary, shown) => [
    ...counts(summary, { sections: 'Sections', learners: 'Learners', male: 'Male', female: 'Female' }),
    ...gradeTiles(shown),
  ],
  chart: ({ grade_distribution }) => ({ title: 'Sections by grade', data: chartOf(grade_distribution) }),
};

function gradeTiles(shown: Section[]): Tile[] {
  // `Number` makes 0 of null and NaN of undefined; `filter(Boolean)` drops both, so sections
  // without a grade get no tile.
  const grades = [...new Set(shown.map(({ grade_level }) => Number(grade_level)))].filter(Boolean);
  return grades
    .sort((one, other) => one - other)
    .map((grade) => {
      const ofGrade = shown.filter(({ grade_level }) => Number(grade_level) === grade);
      // A missing count adds 0, where undefined would turn the sum into NaN.
      const sum = (count: 'total_count' | 'male_count' | 'female_count') =>
        ofGrade.reduce((total, section) => total + (section[count] ?? 0), 0);
      // Grade 7 sections of 40 (22 male, 18 female) and 38 (20 and 18) give the value 78 and the
      // note "42 Male · 36 Female". The total is summed on its own, not from the two. The
      // condition is text, like the filter it sets.
      return {
        label: `Grade ${grade}`,
        value: sum('total_count'),
        note: `${sum('male_count')} Male · ${sum('female_count')} Female`,
        conditions: { grade: String(grade) },
      };
    });
}

const roomTypes: ReadonlyMap<string, string> = new Map(directoryOptionLists.room_type);

const rooms: DirectoryKind<'rooms'> = {
  ...shared,
  ...directoryEntityFields.rooms,
  type: 'rooms',
  view: 'cards',
  hasCards: true,
  filters: [['room_type', filterFields.room_type]],
  query: ({ search, room_type }) => ({ search, room_type }),
  // A room without a type is called by the label of a classroom; a type not on the list shows its
  // own name, spaced. No capacity, or 0, leaves the last text empty.
  texts: ({ room_name, building, room_type, capacity }) => [
    room_name,
    building ?? '',
    roomTypes.get(room_type ?? 'classroom') ?? spaced(room_type),
    capacity ? `Capacity ${capacity.toLocaleString()}` : '',
  ],
  // Untyped rooms count as classrooms here too, so they stay when "classroom" is chosen.
  arrange: (records, { room_type }) =>
    records.filter((room) => !room_type || (room.room_type || 'classroom') === room_type),
  tiles: (summary) =>
    counts(summary, {
      rooms: 'Rooms',
      capacity: 'Capacity',
      laboratories: 'Laboratories',
      workshops: 'Workshops',
    }),
  chart: ({ type_distribution }) => ({ title: 'Rooms distribution', data: chartOf(type_distribution) }),
};

const teachers: DirectoryKind<'teachers'> = {
  ...shared,
  ...directoryEntityFields.teachers,
  type: 'teachers',
  view: 'list',
  hasCards: true,
  filters: [
    ['status', filterFields.employment],
    ['sex', filterFields.sex],
  ],
  // The status goes out under two names. Whatever text `advisers` holds asks for advisers alone,
  // and inactive teachers are requested under all filters.
  query: ({ search, sex, status, advisers }) => ({
    search,
    sex,
    status,
    employment_status: status,
    advisers_only: advisers !== '',
    include_inactive: true,
  }),
  // The cast isn't checked at run time: `personSortColumns` has to give the four texts in the
  // order of `Texts`.
  texts: (teacher) => personSortColumns(teacher, 'teachers') as Texts,
  arrange: (records, _filters, sort) => sortPeople(withoutRepeats(records), 'teachers', sort),
  tiles: (summary) =>
    counts(summary, { teachers: 'Teachers', active: 'Active', resigned: 'Resigned', retired: 'Retired' }),
  chart: ({ position_distribution }) => ({
    title: 'Teachers by position',
    data: chartOf(position_distribution),
  }),
};

const students: DirectoryKind<'students'> = {
  ...shared,
  ...directoryEntityFields.students,
  type: 'students',
  view: 'list',
  hasCards: false,
  filters: [
    ['grade', filterFields.grade],
    ['history', filterFields.history],
    ['section_id', filterFields.section_id],
    ['subsection', filterFields.subsection],
    ['sex', filterFields.sex],
    ['status', filterFields.enrollment],
  ],
  // The subsection isn't sent, as `arrange` applies it, and `alive_status` travels as
  // `als_status`. `history` becomes a boolean.
  query: (filters) => ({
    search: filters.search,
    grade_level: filters.grade,
    section_id: filters.section_id,
    sex: filters.sex,
    status: filters.status,
    history: filters.history !== '',
    ip_status: filters.ip_status,
    four_ps_status: filters.four_ps_status,
    als_status: filters.alive_status,
    sned_status: filters.sned_status,
    muslim_status: filters.muslim_status,
  }),
  texts: (learner) => personSortColumns(learner, 'students') as Texts,
  arrange(records, { subsection }, sort) {
    const kept = withoutRepeats(records).filter(
      ({ section_name }) => !subsection || subsectionName(section_name) === subsection,
    );
    // A sex that `sexKey` gives as an empty text comes last.
    const rankOf = ({ sex }: Learner) => ({ male: 0, female: 1, '': 2 })[sexKey(sex)];
    // The chosen sort runs first and the stable `toSorted` then groups by sex. Names descending
    // give Zed and Ben, then Yna and Ana. The other way round, the chosen sort would break up the
    // groups.
    return sortPeople(kept, 'students', sort).toSorted((one, other) => rankOf(one) - rankOf(other));
  },
  // Counted from the learners shown, not from the summary.
  tiles: (_summary, shown, given) => learnerTiles(shown, given),
  chart: (_summary, shown) => ({ title: 'Students by grade', data: learnersByGrade(shown) }),
};

function learnerTiles(
  shown: Learner[],
  { canSeeConditions, filters }: { canSeeConditions: boolean; filters: Filters },
): Tile[] {
  const count = (test: (learner: Learner) => boolean) => shown.filter(test).length;
  const isIp = ({ is_ip_learner }: Learner) => isTruthyFlag(is_ip_learner);
  const is4ps = ({ is_4ps }: Learner) => isTruthyFlag(is_4ps);
  // The tiles overlap: with 5 IP learners, 3 4Ps beneficiaries and 2 who are both, there are 6
  // learners in them, not 10. Male and Female may add up to less than Learners, since a learner
  // without a known sex is in neither. The history filter decides which second tile appears.
  return [
    { label: 'Learners', value: shown.length },
    filters.history
      ? { label: 'Login enabled', value: count(({ account_active }) => Number(account_active) === 1) }
      : { label: 'LIS linked', value: count(({ lis_synced_at }) => Boolean(lis_synced_at)) },
    { label: 'Male', value: count(({ sex }) => sexKey(sex) === 'male') },
    { label: 'Female', value: count(({ sex }) => sexKey(sex) === 'female') },
    ...(canSeeConditions
      ? [
          { label: 'IP learners', value: count(isIp), conditions: { ip_status: 'yes' } },
          { label: '4Ps beneficiaries', value: count(is4ps), conditions: { four_ps_status: 'yes' } },
          {
            label: 'IP and 4Ps',
            value: count((learner) => isIp(learner) && is4ps(learner)),
            conditions: { ip_status: 'yes', four_ps_status: 'yes' },
          },
        ]
      : []),
  ];
}

function learnersByGrade(learners: Learner[]): ChartData {
  const totals = new Map<string, number>();
  for (const { grade_level } of learners) {
    // Learners without a grade are gathered under "Grade Unknown" instead of being left out.
    const label = `Grade ${grade_level ?? 'Unknown'}`;
    totals.set(label, (totals.get(label) ?? 0) + 1);
  }
  // Compared with `numeric`, "Grade 7" comes before "Grade 10"; as plain text it would come after.
  return [...totals]
    .map(([label, total]) => ({ label, total }))
    .sort((one, other) => one.label.localeCompare(other.label, 'en', { numeric: true }));
}

const subjects: DirectoryKind<'subjects'> = {
  ...shared,
  ...directoryEntityFields.subjects,
  type: 'subjects',
  view: 'cards',
  hasCards: true,
  filters: [['term', filterFields.term]],
  // The term stays out of the query, since `arrange` filters by it.
  query: ({ search }) => ({ search }),
  texts: (subject) => [
    subject.name,
    subject.code,
    subject.grade_level ? `Grade ${subject.grade_level}` : 'All grades',
    `${spaced(subject.category) || 'Subject'} · ${termsText(subject)}`,
  ],
  arrange(records, { term }) {
    // `semester` counts only where `offered_terms` is null or undefined; an empty list means no
    // term. Terms become text to match the filter: [1, 3] includes "3".
    const runsIn = ({ offered_terms, semester }: Subject) =>
      (offered_terms ?? (semester ? [semester] : [])).map(String).includes(term);
    // Subjects of equal rank give a difference of 0, so `||` goes on to the name, where "Math 2"
    // precedes "Math 10".
    return records
      .filter((subject) => !term || runsIn(subject))
      .toSorted(
        (one, other) =>
          subjectCategoryGroup(one).rank - subjectCategoryGroup(other).rank ||
          one.name.localeCompare(other.name, 'en', { numeric: true }),
      );
  },
  tiles: () => [],
  chart: () => ({ title: '', data: [] }),
};

function withoutRepeats<Person extends { id: number }>(people: Person[]): Person[] {
  // Of records with the same id the first is kept, at the place of the last: ids 1, 2, 1 leave the
  // second record and then the first. A Map keeps a key's first place but its latest value, and
  // the list runs through it backwards. The copy is needed because `reverse` would reorder the
  // caller's array.
  return [...new Map([...people].reverse().map((person) => [Number(person.id), person])).values()].reverse();
}

/**
 * The mapped type demands an entry for each directory type and ties it to the kind of that same
 * type.
 */
export const directoryKinds: { [Type in DirectoryType]: DirectoryKind<Type> } = {
  sections,
  rooms,
  teachers,
  students,
  subjects,
};
