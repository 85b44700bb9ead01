/*
 * Builds the printed sheets of one class record as HTML strings. `classRecordPagesBySex` splits
 * the learners, has the caller's function make the table of each group, and hands it to
 * `classRecordPageHtml`, which stacks letterhead, title, details and table. Only the last sheet
 * gets the footer, where the schedule and the signature are joined. No state is kept between
 * calls, and the attendance periods are copied before they are sorted.
 */
import { buildConfig } from '@/app/config/config';
import { escapeHtmlText, htmlOrDash } from '@/papers/escapeHtml';
import { splitBySex } from '@/papers/learnerOrder';
import { officialLetterhead } from '@/papers/letterhead';
import { printClockTime } from '@/papers/printClockTime';
import { signatoryName } from '@/papers/signatoryName';
import { weekdayNames } from '@/scheduling/programEntries';
import type { AttendancePeriod, ClassRecord, ClassRecordLearner } from './types';

/**
 * The sheets of the printed class records. All of it is HTML text: every value goes in through `escapeHtmlText` or
 * `htmlOrDash`.
 */

type LearnersTable = (group: string, learners: ClassRecordLearner[]) => string;

/**
 * `||` makes an empty name fall back just as a missing one does.
 */
const schoolNameOf = (record: ClassRecord) => record.school?.school_name || 'Nimbra School';

/** A heading for the group and, below it, its learners numbered from 1. */
export function groupRowsHtml<T>(
  label: string,
  learners: readonly T[],
  learnerRow: (learner: T, number: number) => string,
  columnCount: number,
): string {
  // The numbering starts again with each call, so every group has its own learner 1.
  const rows = learners.map((learner, index) => learnerRow(learner, index + 1));
  // `columnCount` must match the cells that `learnerRow` makes, or the heading won't span the
  // table. Label and rows go in as they stand, so both must already be HTML.
  return `<tr class="group"><td colspan="${columnCount}">${label}</td></tr>${rows.join('')}`;
}

export function classRecordMetaTable(record: ClassRecord): string {
  const { load, school, period } = record;
  return `<table class="meta">
<tr><th>SCHOOL</th><td>${escapeHtmlText(schoolNameOf(record))}</td>
<th>SCHOOL ID</th><td>${htmlOrDash(school?.school_id)}</td>
<th>SCHOOL YEAR</th><td>${htmlOrDash(load.school_year)}</td></tr>
<tr><th>DISTRICT</th><td>${htmlOrDash(school?.city_name)}</td>
<th>DIVISION</th><td>${htmlOrDash(school?.province_name || buildConfig.divisionName)}</td>
<th>TERM</th><td>${htmlOrDash(period.label)}</td></tr>
<tr><th>GRADE</th><td>${htmlOrDash(load.section?.grade)}</td>
<th>SECTION</th><td>${htmlOrDash(load.section?.name)}</td>
<th>SUBJECT</th><td>${htmlOrDash(load.subject?.name)}</td></tr>
</table>`;
}

export function classRecordScheduleTable(record: ClassRecord): string {
  const lines = scheduleLines(record).map(
    ({ days, start, end, subject }) =>
      `<tr><td>${escapeHtmlText(days.join(', '))}</td>` +
      `<td>${printClockTime(start)} – ${printClockTime(end)}</td><td>${escapeHtmlText(subject)}</td></tr>`,
  );
  const table = `<table class="schedule-table"><thead><tr><th>Day(s)</th><th>Time</th><th>Subject</th></tr></thead>
<tbody>${lines.join('')}</tbody></table>`;
  return `<section class="tvr-schedule"><h2>CLASS SCHEDULE</h2>
${lines.length > 0 ? table : '<p class="schedule-empty">No class schedule is assigned.</p>'}</section>`;
}

type ScheduleLine = { days: string[]; start: string; end: string; subject: string };

/** Days with the same time and subject share a line. */
function scheduleLines({ attendance_periods = [], load }: ClassRecord): ScheduleLine[] {
  // A Map gives its values back in the order their keys were first set, so a line stands where its
  // earliest day falls. Monday and Wednesday 08:00–09:00 with one subject become "Monday,
  // Wednesday", ahead of a Tuesday line.
  const lines = new Map<string, ScheduleLine>();
  // `sort` works in place; without the copy it would reorder the record's own array.
  for (const { day, time_start, time_end, subject_name } of [...attendance_periods].sort(byDayAndTime)) {
    // A period without a day, a start or an end can't fill a line and is left out.
    if (!day || !time_start || !time_end) continue;
    const subject = subject_name || load.subject?.name || '—';
    // Encoding the three values as one JSON array keeps their borders, so different combinations
    // can't run together into the same key.
    const key = JSON.stringify([time_start, time_end, subject]);
    const line = lines.get(key) ?? { days: [], start: time_start, end: time_end, subject };
    line.days.push(day);
    lines.set(key, line);
  }
  return [...lines.values()];
}

/**
 * Both periods become texts such as "0 08:00" and "1 07:00", which sort by weekday first and then
 * by time. As this compares text and not numbers, times sort rightly only when written at equal
 * width: "8:00" would come after "10:00".
 */
function byDayAndTime(a: AttendancePeriod, b: AttendancePeriod): number {
  const order = ({ day, time_start }: AttendancePeriod) => {
    // A missing or unknown day gives -1 here, which the next line turns into the position after
    // the last weekday.
    const weekday = weekdayNames.indexOf(day ?? '');
    return `${weekday < 0 ? weekdayNames.length : weekday} ${time_start ?? ''}`;
  };
  // Equal texts give 0, and the stable sort then keeps such periods in their stored order.
  return order(a) < order(b) ? -1 : Number(order(a) > order(b));
}

export function classRecordSignatureHtml({ signatories, load }: ClassRecord): string {
  const name = signatoryName(signatories?.prepared_by || load.teacher, 'Subject Teacher');
  return `<div class="signature tvr-signatures"><div>Prepared by:</div>
<div class="line">${escapeHtmlText(name)}</div>
<div class="position">${escapeHtmlText(signatories?.prepared_by_position || 'Teacher')}</div></div>`;
}

export function classRecordFooterHtml(record: ClassRecord): string {
  return `<footer class="tvr-page-footer">${classRecordScheduleTable(record)}
${classRecordSignatureHtml(record)}</footer>`;
}

export function classRecordPageHtml(
  record: ClassRecord,
  title: string,
  table: string,
  withFooter: boolean,
  extraClass = '',
): string {
  // `trim` drops the space that an empty `extraClass` would leave behind "print-page".
  return `<section class="${`print-page ${extraClass}`.trim()}">
${officialLetterhead(schoolNameOf(record))}
<div class="document-title"><strong>${escapeHtmlText(title)}</strong><span>Official Subject Class Record</span></div>
${classRecordMetaTable(record)}
${table}
${withFooter ? classRecordFooterHtml(record) : ''}
</section>`;
}

/** One sheet for the boys and one for the girls; the last one carries the schedule and the signature. */
export function classRecordPagesBySex(
  record: ClassRecord,
  title: string,
  learnersTable: LearnersTable,
  extraClass?: string,
): string {
  const { MALE, FEMALE } = splitBySex(record.students);
  const groups = [
    { label: 'MALE', learners: MALE },
    { label: 'FEMALE', learners: FEMALE },
  ].filter(({ learners }) => learners.length > 0);
  // A record without learners still prints one sheet, with an empty table and the footer.
  if (groups.length === 0) groups.push({ label: 'MALE', learners: [] });
  return groups
    .map(({ label, learners }, index) => {
      // Counted after empty groups are dropped: a class of boys only has its footer on the MALE
      // sheet.
      const isLast = index === groups.length - 1;
      return classRecordPageHtml(record, title, learnersTable(label, learners), isLast, extraClass);
    })
    .join('\n');
}
