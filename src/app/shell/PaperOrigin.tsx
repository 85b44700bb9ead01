import type { SchoolContext } from '@/app/access/types';
import { momentText, nowIso } from '@/app/dates/clock';
import { usePrinting } from '@/app/export/usePrinting';
import './PaperOrigin.css';

/** Browsers without boxes in the margin leave these out. */
const furtherSheets = (text: string) => `
  @page {
    @top-left { content: ${JSON.stringify(text)}; font: 7.5pt "Public Sans Variable", sans-serif; }
    @top-right { content: "Sheet " counter(page) " of " counter(pages); font: 7.5pt "Public Sans Variable", sans-serif; }
  }
  @page :first { @top-left { content: none; } }`;

/** What lies open over a page goes by its own name. */
const nameOfPaper = (place: Element) =>
  place.closest('.modal-dialog')?.querySelector('h2')?.textContent || document.title;

/** A sheet is read long after the page was left, and perhaps without those before it. */
export function PaperOrigin({ context: { school, school_year: year } }: { context: SchoolContext }) {
  if (!usePrinting()) return null;
  const parts = [school?.name, year?.label && `School year ${year.label}`, `Printed ${momentText(nowIso())}`];
  const origin = parts.filter(Boolean).join(' · ');
  return (
    <>
      <p className="paper-origin">{origin}</p>
      <style
        ref={(style) => {
          if (style) style.textContent = furtherSheets(`${nameOfPaper(style)} · ${origin}`);
        }}
      />
    </>
  );
}
