import type { SchoolContext } from '@/app/access/types';
import { momentText, nowIso } from '@/app/dates/clock';
import { usePrinting } from '@/app/export/usePrinting';
import './PaperOrigin.css';

/** A sheet is read long after the page was left. */
export function PaperOrigin({ context: { school, school_year: year } }: { context: SchoolContext }) {
  if (!usePrinting()) return null;
  const parts = [school?.name, year?.label && `School year ${year.label}`, `Printed ${momentText(nowIso())}`];
  return <p className="paper-origin">{parts.filter(Boolean).join(' · ')}</p>;
}
