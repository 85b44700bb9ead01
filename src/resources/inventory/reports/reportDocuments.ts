import { dateLabel } from '@/app/dates/calendarDates';
import { collectRecords } from '../../listPage';
import type { SlipDocument } from '../../slips/slipDocument';
import { getInventoryReport } from '../api';
import type { ReportFilters, ReportRow } from '../records';
import { reportKinds } from './reportKinds';

type Options = {
  title: string;
  school: SlipDocument['school'];
  /** What the list was narrowed to. */
  chosen: readonly (readonly [label: string, chosen: string])[];
};

/** As many as an A4 sheet holds below its head, some of them with two lines. */
const rowsOnSheet = 32;

/** The whole report as papers, a sheet for each part of its list. */
export async function reportDocuments(
  asked: ReportFilters,
  { title, school, chosen }: Options,
): Promise<SlipDocument<ReportRow>[]> {
  const { report, q, from, to } = asked;
  const rows = await collectRecords((page) => getInventoryReport({ ...asked, ...page }));
  const range = `${dateLabel(from) || 'Beginning'} to ${dateLabel(to) || 'Present'}`;
  const sheets = Math.ceil(rows.length / rowsOnSheet);
  return Array.from({ length: sheets }, (_, index) => ({
    title,
    subtitle: `Filtered report · page ${index + 1} of ${sheets}`,
    school,
    meta: [
      ['Records in scope', rows.length],
      ['Search', q || 'All'],
      ['Date range', from || to ? range : 'All dates'],
      ...chosen,
    ],
    columns: reportKinds[report].printed,
    rows: rows.slice(index * rowsOnSheet, (index + 1) * rowsOnSheet),
  }));
}
