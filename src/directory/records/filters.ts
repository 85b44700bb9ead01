/*
 * Defines the directory's filters and the fields that set them. `noFilters` is the source of the
 * names: the types are derived from it, so a filter added there is known to the compiler
 * everywhere. A kind of record pairs a filter name with one of the fields, whose choices are
 * worked out from the options at hand.
 */
import type { Choice } from '@/app/ui/ChoiceField';
import { directoryOptionLists } from '../entityFields';
import { subsectionName } from '../recordRules';
import type { DirectoryOptions } from '../records';

/** All filters of the directory, as the address keeps them; an empty text filters nothing. */
export const noFilters = {
  search: '',
  grade: '',
  section_id: '',
  subsection: '',
  sex: '',
  status: '',
  advisers: '',
  term: '',
  room_type: '',
  history: '',
  ip_status: '',
  four_ps_status: '',
  alive_status: '',
  sned_status: '',
  muslim_status: '',
};
export type Filters = typeof noFilters;
export type FilterName = keyof Filters;

export type FilterField = {
  label: string;
  blank: string;
  choices(options: DirectoryOptions, filters: Filters): Choice[];
};

/**
 * The fixed lists hold pairs of value and label, which a choice field takes as objects.
 */
const listed = (name: keyof typeof directoryOptionLists) =>
  directoryOptionLists[name].map(([value, label]) => ({ value, label }));

/**
 * The keys name fields, not filters: `employment` and `enrollment` both serve the filter `status`,
 * each for its own kind of record. `satisfies` checks the fields yet keeps their exact keys.
 */
export const filterFields = {
  grade: {
    label: 'Grade',
    blank: 'All grades',
    // Who doesn't manage all records sees the grades of the own sections.
    choices: ({ grade_levels, sections, can_manage_records }) =>
      grade_levels
        .filter(
          ({ level }) => can_manage_records || sections.some(({ grade_level }) => grade_level === level),
        )
        .map(({ level, name }) => ({ value: String(level), label: name })),
  },
  history: {
    label: 'Record period',
    blank: 'Current school year',
    // A single choice makes this a switch: blank or "yes".
    choices: () => [{ value: 'yes', label: 'All records since 2021' }],
  },
  section_id: {
    label: 'Section',
    blank: 'All sections',
    // Follows the chosen grade: with "7" the sections of grade level 7 remain, with none chosen
    // all do. The level is compared as text, as the filter holds it.
    choices: ({ sections }, { grade }) =>
      sections
        .filter(({ grade_level }) => !grade || String(grade_level) === grade)
        .map(({ id, section_name }) => ({ value: String(id), label: section_name })),
  },
  subsection: {
    label: 'Subsection',
    blank: 'All subsections',
    // Several sections may share a subsection, so the Set offers each once; names that yield none
    // are dropped.
    choices: ({ sections }) =>
      [...new Set(sections.map(({ section_name }) => subsectionName(section_name)).filter(Boolean))].map(
        (name) => ({ value: name, label: name }),
      ),
  },
  term: {
    label: 'Term',
    blank: 'All terms',
    choices: () => [1, 2, 3].map((term) => ({ value: String(term), label: `Term ${term}` })),
  },
  room_type: { label: 'Room / facility type', blank: 'All room types', choices: () => listed('room_type') },
  sex: { label: 'Sex', blank: 'All', choices: () => listed('sex') },
  employment: { label: 'Employment', blank: 'All statuses', choices: () => listed('employment_status') },
  enrollment: { label: 'Status', blank: 'All statuses', choices: () => listed('enrollment') },
} satisfies Record<string, FilterField>;

/** What is ticked to find learners by what they are entitled to. */
export const learnerConditions = [
  ['ip_status', 'Indigenous Peoples (IP)'],
  ['four_ps_status', '4Ps beneficiary'],
  ['alive_status', 'ALIVE learner'],
  ['sned_status', 'SNED recipient'],
  ['muslim_status', 'Muslim learner'],
] as const;
