import type { GradeItemDraft } from '../../api';
import {
  attendanceCoverage,
  type Coverage,
  countClassMeetings,
  defaultCoverageMonth,
  type SchoolCalendarDates,
  suggestExamDate,
} from '../../classMeetings';
import { examParts } from '../../gradeComponents';
import type { AttendancePeriod, ClassRecord, ExamPartCode, GradeComponentCode, GradeItem } from '../../types';
import {
  type Arrangement,
  arrangementFields,
  arrangementOf,
  noArrangement,
  withMode,
} from '../groups/arrangement';
import { noRubric, type Rubric, rubricFields, rubricOf } from '../groups/rubric';

/** An assessment as its form holds it: numbers and ids as typed or chosen. */
export type ItemForm = {
  scope: 'shared' | 'subsection';
  source: 'manual' | 'attendance';
  component: GradeComponentCode;
  examPart: ExamPartCode;
  title: string;
  description: string;
  highestScore: string;
  dateGiven: string;
  /** The days that an attendance item counts: one month (YYYY-MM) or the whole term. */
  range: 'monthly' | 'term';
  month: string;
  attendancePeriod: string;
  /** These two count for a performance task alone. */
  arrangement: Arrangement;
  rubric: Rubric;
};

/** What the rules of the form go by. The calendar is null when it could not be loaded. */
export type ItemContext = { record: ClassRecord; calendar: SchoolCalendarDates | null };

const defaultHighestScore = '100';

export function offeredComponents({ weights }: ClassRecord, source: ItemForm['source']) {
  const withExams = source !== 'attendance' && (weights.quarterly_exam ?? 0) > 0;
  return (['written_work', 'performance_task', 'quarterly_exam'] as const).filter(
    (component) => component !== 'quarterly_exam' || withExams,
  );
}

/** The examinations that the subject's policy uses, each with its share of the component. */
export function offeredExamParts({ policy }: ClassRecord) {
  const used = Object.keys(policy?.exam_distribution ?? {});
  const single = policy?.exam_mode === 'term_exam_only';
  return examParts
    .filter(({ code }) => used.length === 0 || used.includes(code))
    .map(({ code, label, share }) => ({
      value: code,
      label: `${label} — ${single ? '100% of EXs' : share}`,
    }));
}

/** An item can be shared when its section has subsections and the subject allows it. */
export function canShare({ section_scope }: ClassRecord): boolean {
  return section_scope?.sharing_permitted !== false && (section_scope?.subsections?.length ?? 0) > 1;
}

const usualScope = ({ section_scope }: ClassRecord): ItemForm['scope'] =>
  section_scope?.sharing_permitted === false ? 'subsection' : 'shared';

export function newItemForm(context: ItemContext, preferred: GradeComponentCode): ItemForm {
  const { record, calendar } = context;
  const form: ItemForm = {
    scope: usualScope(record),
    source: 'manual',
    component: 'written_work',
    examPart: offeredExamParts(record)[0]?.value ?? 'summative_test_1',
    title: '',
    description: '',
    highestScore: defaultHighestScore,
    dateGiven: '',
    range: 'monthly',
    month: defaultCoverageMonth(calendar, record.period.number),
    attendancePeriod: '',
    arrangement: noArrangement,
    rubric: noRubric,
  };
  return offeredComponents(record, 'manual').includes(preferred)
    ? withComponent(form, preferred, context)
    : form;
}

export function itemFormOf(item: GradeItem, context: ItemContext): ItemForm {
  const form = newItemForm(context, 'written_work');
  const offered = offeredExamParts(context.record);
  return {
    scope: item.item_scope ?? 'shared',
    source: item.source_type ?? 'manual',
    component: item.component,
    examPart: offered.find(({ value }) => value === item.exam_type)?.value ?? form.examPart,
    title: item.title,
    description: item.description ?? '',
    highestScore: String(item.highest_possible_score),
    dateGiven: item.date_given?.slice(0, 10) ?? '',
    range: item.attendance_range_type ?? 'monthly',
    month: item.date_given?.slice(0, 7) ?? form.month,
    attendancePeriod: String(item.attendance_schedule_id ?? ''),
    arrangement: arrangementOf(item),
    rubric: rubricOf(item),
  };
}

/** Only a performance task can be done together and scored by a rubric. */
export const isTask = ({ component, source }: ItemForm) =>
  component === 'performance_task' && source === 'manual';

export function withSource(form: ItemForm, source: ItemForm['source'], context: ItemContext): ItemForm {
  const { record, calendar } = context;
  if (source === 'manual') return { ...form, source, scope: usualScope(record) };
  return {
    ...(form.component === 'quarterly_exam' ? withComponent(form, 'written_work', context) : form),
    source,
    // The other subsections have periods of their own: theirs would be an empty column.
    scope: 'subsection',
    range: 'monthly',
    month: defaultCoverageMonth(calendar, record.period.number),
    arrangement: withMode(form.arrangement, 'individual'),
    rubric: { ...form.rubric, enabled: false },
  };
}

export function withComponent(form: ItemForm, component: GradeComponentCode, context: ItemContext): ItemForm {
  const { arrangement, dateGiven } = form;
  const staysTask = component === 'performance_task';
  const isSuggested =
    form.component === 'quarterly_exam' && dateGiven === suggestedDate(form.examPart, context);
  const changed = {
    ...form,
    component,
    arrangement: staysTask ? arrangement : withMode(arrangement, 'individual'),
    dateGiven: isSuggested ? '' : dateGiven,
  };
  return component === 'quarterly_exam' && !changed.dateGiven
    ? withExamPart(changed, form.examPart, context)
    : changed;
}

const suggestedDate = (examPart: ExamPartCode, { record, calendar }: ItemContext) =>
  suggestExamDate(calendar, record.period.number, examPart);

/** A new examination takes its date from the school calendar. */
export function withExamPart(form: ItemForm, examPart: ExamPartCode, context: ItemContext): ItemForm {
  return { ...form, examPart, dateGiven: suggestedDate(examPart, context) };
}

/** What an attendance item counts so far; absent parts are still to be chosen. */
type CountedAttendance = {
  coverage: Coverage | null;
  period: AttendancePeriod | undefined;
  meetings: number;
};

export function countedAttendance(form: ItemForm, { record, calendar }: ItemContext): CountedAttendance {
  const term = record.period.number;
  const coverage = attendanceCoverage(calendar, term, form.range, form.month);
  const period = record.attendance_periods?.find(({ id }) => String(id) === form.attendancePeriod);
  return {
    coverage,
    period,
    meetings: countClassMeetings(calendar, term, coverage, period, record.load.section_id),
  };
}

/** The item as it is sent, or the text that says what it still lacks. */
export function draftOf(
  form: ItemForm,
  context: ItemContext,
  item: GradeItem | null,
): GradeItemDraft | string {
  const measure = form.source === 'attendance' ? attendanceMeasure(form, context) : manualMeasure(form, item);
  if (!measure) return 'Choose Monthly or Entire Term coverage and an exact class-program period.';
  const groups = arrangementFields(isTask(form) ? form.arrangement : noArrangement);
  if (typeof groups === 'string') return groups;
  const rubric = rubricFields(isTask(form) ? form.rubric : noRubric);
  if (typeof rubric === 'string') return rubric;
  return {
    component: form.component,
    source_type: form.source,
    item_scope: form.scope,
    exam_type: form.component === 'quarterly_exam' ? form.examPart : null,
    title: form.title,
    description: form.description.trim() || null,
    ...measure,
    ...groups,
    ...rubric,
  };
}

function attendanceMeasure(form: ItemForm, context: ItemContext) {
  const { coverage, period, meetings } = countedAttendance(form, context);
  if (!coverage || !period) return null;
  return {
    highest_possible_score: meetings,
    date_given: coverage.start,
    attendance_end_date: coverage.end,
    attendance_range_type: form.range,
    attendance_schedule_id: period.id,
    time_given: period.time_start ?? null,
  };
}

function manualMeasure({ highestScore, dateGiven }: ItemForm, item: GradeItem | null) {
  return {
    highest_possible_score: Number(highestScore),
    date_given: dateGiven || null,
    attendance_end_date: null,
    attendance_range_type: null,
    attendance_schedule_id: null,
    // An imported examination brings its time, which the form doesn't show.
    time_given: item?.time_given ?? null,
  };
}
