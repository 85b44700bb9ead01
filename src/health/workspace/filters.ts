import { bmiCategories, type HealthFilters } from '../records';

/** The filters as the address and the fields have them. */
export type FilterTexts = Record<
  'term' | 'grade' | 'section_id' | 'sex' | 'bmi_status' | 'bmi_category' | 'remark_status' | 'q',
  string
>;

export const blankFilters: FilterTexts = {
  term: '0',
  grade: '',
  section_id: '',
  sex: '',
  bmi_status: '',
  bmi_category: '',
  remark_status: '',
  q: '',
};

export const termChoices = [
  { value: '0', label: 'Whole school year' },
  { value: '1', label: 'Term 1' },
  { value: '2', label: 'Term 2' },
  { value: '3', label: 'Term 3' },
] as const;

export const sexChoices = [
  { value: 'M', label: 'Male' },
  { value: 'F', label: 'Female' },
] as const;

export const recordChoices = [
  { value: 'measured', label: 'Has BMI' },
  { value: 'unmeasured', label: 'No BMI' },
  { value: 'review', label: 'Review needed' },
  { value: 'pending', label: 'Awaiting approval' },
] as const;

export const categoryChoices = bmiCategories.map((value) => ({ value, label: value }));

export const noteChoices = [
  { value: 'with_remarks', label: 'With remarks' },
  { value: 'without_remarks', label: 'No remarks' },
] as const;

const withNone = (choices: readonly { value: string }[]) => ['', ...choices.map(({ value }) => value)];

export const filterValues = {
  term: termChoices.map(({ value }) => value),
  sex: withNone(sexChoices),
  bmi_status: withNone(recordChoices),
  bmi_category: withNone(categoryChoices),
  remark_status: withNone(noteChoices),
};

/** A figure or chart whose learners were asked for. */
export type Metric = {
  key: 'learners' | 'measured' | 'unmeasured' | 'review' | 'coverage' | 'bmi-distribution';
  label: string;
  /** The chart that was pressed. */
  chart?: 'bmi_distribution' | 'coverage';
  /** Where it counts other learners than the page did when it was pressed. */
  filters?: Partial<FilterTexts>;
};

/** The learners whom a figure counts, whatever else is chosen; undefined where the filter decides. */
export function statusOf({ key }: Metric): HealthFilters['bmi_status'] {
  if (key === 'learners') return undefined;
  return key === 'coverage' || key === 'bmi-distribution' ? 'measured' : key;
}

/** What the list behind a figure begins with: the learners whom the page counts. */
export function filtersBehind(metric: Metric, ofPage: FilterTexts): FilterTexts {
  const filters = { ...ofPage, ...metric.filters };
  return metric.key === 'review' ? { ...filters, bmi_category: '', remark_status: '' } : filters;
}
