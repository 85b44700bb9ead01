/*
 * Defines the filters of the issuance list, their choices, and the words and numbers shown for
 * issuances. The choices and the check on them derive from the same lists, so a type added to
 * `issuanceTypes` reaches both the field and the accepted values.
 */
import { momentText } from '@/app/dates/clock';
import { type Issuance, type IssuanceList, issuanceTypes } from './records';

/**
 * An empty date means no limit on that side, and the request then leaves it out.
 */
export const issuanceFilterDefaults = {
  search: '',
  type: 'all',
  sort: 'newest',
  cache: 'all',
  dateFrom: '',
  dateTo: '',
};

export type IssuanceFilters = typeof issuanceFilterDefaults;

export const typeChoices = [
  { value: 'all', label: 'All orders, memoranda & advisories' },
  ...Object.entries(issuanceTypes).map(([value, label]) => ({ value, label })),
];
export const cacheChoices = [
  { value: 'all', label: 'All PDFs' },
  { value: 'cached', label: 'Cached and searchable' },
  { value: 'not_cached', label: 'Not viewed yet' },
];
export const sortChoices = [
  { value: 'newest', label: 'Newest first' },
  { value: 'oldest', label: 'Oldest first' },
];

const valuesOf = (choices: { value: string }[]) => choices.map(({ value }) => value);
/**
 * The search and the dates have no entry, as they aren't picked from a list.
 */
export const issuanceFilterChoices = {
  type: valuesOf(typeChoices),
  cache: valuesOf(cacheChoices),
  sort: valuesOf(sortChoices),
};

type Meta = IssuanceList['meta'] | undefined;

/**
 * A missing `meta`, missing counts or an uncounted type all give 0.
 */
export const issuanceTypeCount = (meta: Meta, type: keyof typeof issuanceTypes): number =>
  meta?.type_counts?.[type] ?? 0;

/**
 * Memoranda add up two types: 4 from the division and 3 from the office show as 7. Advisories get
 * no number of their own, so the parts needn't add up to the matching total.
 */
export function issuanceCounts(meta: Meta): { label: string; value: number }[] {
  const count = (type: keyof typeof issuanceTypes) => issuanceTypeCount(meta, type);
  return [
    { label: 'Matching issuances', value: meta?.matching_total ?? 0 },
    { label: 'Morvad orders', value: count('morvad_order') },
    { label: 'Memoranda', value: count('division_memo') + count('office_memo') },
    { label: 'Cached PDFs', value: meta?.cached_total ?? 0 },
  ];
}

export const formatPublishedAt = (issuedAt: string | null): string =>
  issuedAt ? momentText(issuedAt) : 'Date not published';

/** The type in words; of one that only the server knows, the source. */
export const kindOfIssuance = ({ type, source }: Pick<Issuance, 'type' | 'source'>): string =>
  Object.hasOwn(issuanceTypes, type) ? issuanceTypes[type as keyof typeof issuanceTypes] : source;
