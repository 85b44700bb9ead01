/*
 * Heads a sheet of the paper with the letterhead, the form's title and a page count such as "Page
 * 1 of 3".
 */
import { officialLetterhead } from '@/papers/letterhead';
import { DocumentTitle } from '@/papers/pieces';
import type { Sf2Report } from '../api';

type Props = { report: Sf2Report; subtitle: string; page: number; pages: number };

/**
 * A null school name is passed on as undefined.
 */
export function Sf2Letterhead({ report, subtitle, page, pages }: Props) {
  return (
    <div className="sf2-letterhead">
      {officialLetterhead(report.school?.school_name ?? undefined)}
      <DocumentTitle title="SCHOOL FORM 2 (SF2)" subtitle={subtitle}>
        <span className="sf2-letterhead__page">
          Page {page} of {pages}
        </span>
      </DocumentTitle>
    </div>
  );
}
