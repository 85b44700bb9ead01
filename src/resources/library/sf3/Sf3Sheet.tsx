/*
 * Puts together one landscape page from the letterhead, the table of school facts, the grid and,
 * where the class ends, the guidelines and signatures. When the titles need several sets of
 * sheets, each set ends the class once, so the footer can appear more than once in a form.
 */
import { orDash } from '@/papers/orDash';
import { PaperSheet } from '@/papers/PaperSheet';
import { paperSettings } from '@/papers/paperSettings';
import { MetaTable, Signature, Signatures } from '@/papers/pieces';
import type { Sf3Report } from '../api';
import { Sf3Grid } from './Sf3Grid';
import { Sf3Letterhead } from './Sf3Letterhead';
import type { Sheet } from './sheets';
import './Sf3Sheet.css';

/**
 * The preview in `Sf3Sheets` takes this same number as its paper width, so both must keep using
 * the one constant.
 */
export const sheetWidth = 1120;

/**
 * `data` is the whole report and `sheet` the slice to show; `page` counts from 1 across all the
 * sheets.
 */
type Props = { data: Sf3Report; sheet: Sheet; page: number; pages: number };

/** One sheet of School Form 3: the class, or a part of it, with ten of its titles. */
export function Sf3Sheet({ data, sheet, page, pages }: Props) {
  // Of track and strand, an empty one is dropped before joining, so a lone track has no stray
  // slash.
  const { school, section } = data;
  return (
    <PaperSheet paper="legal" landscape width={sheetWidth} className="sf3-sheet">
      <Sf3Letterhead data={data} page={page} pages={pages} />
      <MetaTable
        rows={[
          [
            ['School Name', school.school_name],
            ['School ID', school.school_id],
            ['School Year', data.school_year],
          ],
          [
            ['District', orDash(school.district_name)],
            ['Division', paperSettings.divisionName],
            ['Term', `Term ${data.term}`],
          ],
          [
            ['Grade', `Grade ${section.grade}`],
            ['Track / Strand', orDash([section.track, section.strand].filter(Boolean).join(' / '))],
            ['Section', section.name],
          ],
        ]}
      />
      <Sf3Grid students={data.students} sheet={sheet} />
      {sheet.endsClass && (
        <footer className="sf3-footer">
          <h3>GUIDELINES</h3>
          <p>
            Record each textbook issued to every learner and its actual return date. Include all textbooks
            issued during the term. Lost or unreturned books must carry the applicable action code: LLTR,
            TLTR, or PTL.
          </p>
          <small>{data.references.join(' · ')}</small>
          <Signatures>
            <Signature label="Prepared by:" name={section.adviser} position="Class Adviser" />
            <Signature label="Attested by:" name={data.principal} position="School Head" />
          </Signatures>
        </footer>
      )}
    </PaperSheet>
  );
}
