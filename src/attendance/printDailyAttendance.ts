/*
 * Builds the printable attendance sheet of one section, date and period as HTML and opens it for
 * printing. The learners are split by sex, each group becomes rows under its own heading, and
 * letterhead, header table, records and signatures are joined into one body. Without a schedule
 * the sheet is still printed, with substitute texts for the period.
 */
import { groupRowsHtml } from '@/class-record/recordSheets';
import { escapeHtmlText, htmlOrDash } from '@/papers/escapeHtml';
import { splitBySex } from '@/papers/learnerOrder';
import { officialLetterhead } from '@/papers/letterhead';
import { openOfficialPrint } from '@/papers/officialPrint';
import { signatoryName } from '@/papers/signatoryName';
import type { DailyRoster, RosterLearner } from './dailyRoster';

type PrintedRoster = Pick<DailyRoster, 'school' | 'section' | 'term' | 'selected_schedule' | 'students'>;

/**
 * Widths are percentages and add up to 100. The order has to match the cells of learnerRow, and
 * the number of columns is passed on for the group rows.
 */
const columns = [
  { heading: '#', width: 4 },
  { heading: "LEARNER'S NAME", width: 28 },
  { heading: 'LRN', width: 14 },
  { heading: 'SEX', width: 6 },
  { heading: 'P/A/L/C', width: 7 },
  { heading: 'TIME IN', width: 10 },
  { heading: 'REMARKS', width: 23 },
  { heading: 'INITIAL', width: 8 },
];

/**
 * The mark is printed as the first letter of its code, so "cutting_class" gives C and "late" gives
 * L; a learner without a mark gets an empty cell. The empty last cell is for the initial.
 */
const learnerRow = (learner: RosterLearner, number: number) =>
  `<tr><td>${number}</td><td class="name">${escapeHtmlText(learner.name)}</td>
<td>${escapeHtmlText(learner.lrn)}</td><td>${escapeHtmlText(learner.sex)}</td>
<td class="status">${escapeHtmlText(learner.status?.charAt(0).toUpperCase())}</td>
<td>${htmlOrDash(learner.time_in)}</td><td>${htmlOrDash(learner.remarks)}</td><td></td></tr>`;

/**
 * The position goes into the markup as it stands, so it has to be fixed text; the name is escaped.
 */
const signature = (name: string | null | undefined, position: string) =>
  `<div class="signature"><div class="line">${escapeHtmlText(signatoryName(name, position))}</div>
<div class="position">${position}</div></div>`;

/** Prints the attendance of one section, date and period, with room for the learners' initials. */
export function printDailyAttendance(roster: PrintedRoster, date: string): Window {
  const { school, section, term, selected_schedule: schedule, students } = roster;
  const { MALE, FEMALE } = splitBySex(students);
  // A schedule from 07:30 to 08:30 without a room gives "07:30-08:30 · —".
  const timeAndRoom = schedule
    ? `${escapeHtmlText(schedule.time_start)}-${escapeHtmlText(schedule.time_end)} · ${htmlOrDash(schedule.room)}`
    : '—';
  const headings = columns.map(({ heading, width }) => `<th style="width:${width}%">${heading}</th>`);

  return openOfficialPrint({
    title: `Attendance - ${section?.section_name ?? ''} - ${date}`,
    body: `${officialLetterhead(school?.school_name || section?.school_name || 'Nimbra School')}
<div class="document-title"><strong>SUBJECT-BASED DAILY ATTENDANCE</strong></div>
<table class="meta">
<tr><th>DATE</th><td>${escapeHtmlText(date)}</td>
<th>GRADE &amp; SECTION</th><td>${escapeHtmlText(section?.grade_name)} - ${escapeHtmlText(section?.section_name)}</td>
<th>TERM</th><td>${escapeHtmlText(term)}</td></tr>
<tr><th>SUBJECT</th><td>${escapeHtmlText(schedule?.subject_name || 'Unscheduled attendance')}</td>
<th>TEACHER</th><td>${escapeHtmlText(schedule?.teacher)}</td>
<th>TIME / ROOM</th><td>${timeAndRoom}</td></tr>
</table>
<table class="records"><thead><tr>${headings.join('')}</tr></thead><tbody>
${groupRowsHtml('MALE', MALE, learnerRow, columns.length)}
${groupRowsHtml('FEMALE', FEMALE, learnerRow, columns.length)}
</tbody></table>
<div class="signature-grid">${signature(schedule?.teacher, 'Subject Teacher')}
${signature(section?.adviser_name, 'Class Adviser')}</div>`,
  });
}
