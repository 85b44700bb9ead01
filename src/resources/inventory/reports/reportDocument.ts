/*
 * Turns one loaded page of a report into a printable document: the rows go in as they are, the
 * columns come from the `printed` list of the report's kind, and the meta lines tell the search,
 * the dates and the other filters. The record count is `pagination.total`, so it covers the whole
 * list and not just these rows.
 */
import { dateLabel } from '@/app/dates/calendarDates';
import type { ListPage } from '../../listPage';
import type { SlipDocument } from '../../slips/slipDocument';
import type { ReportFilters, ReportRow } from '../records';
import { reportKinds } from './reportKinds';

type Options = {
  title: string;
  school: SlipDocument['school'];
  /** What the list was narrowed to. */
  chosen: readonly (readonly [label: string, chosen: string])[];
};

/** The page of the report that is on the screen, as a paper. */
export function reportDocument(
  { report, q, from, to }: ReportFilters,
  { items, pagination }: ListPage<ReportRow>,
  { title, school, chosen }: Options,
): SlipDocument<ReportRow> {
  // An end without a label gets a word, so a report with only a last date starts at "Beginning".
  // With neither date set this text goes unused, as the meta line then says "All dates".
  const range = `${dateLabel(from) || 'Beginning'} to ${dateLabel(to) || 'Present'}`;
  return {
    title,
    subtitle: `Filtered report · page ${pagination.current_page} of ${pagination.last_page}`,
    school,
    meta: [
      ['Records in scope', pagination.total],
      ['Search', q || 'All'],
      ['Date range', from || to ? range : 'All dates'],
      ...chosen,
    ],
    columns: reportKinds[report].printed,
    rows: items,
  };
}
