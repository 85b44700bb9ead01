/*
 * Renders the letterhead as a React element, with the issuing offices taken from `paperSettings`
 * and the seals drawn by `Seal`. React inserts the names as text, so callers pass them unescaped.
 * The defaults apply only to undefined: a null school name leaves its line empty.
 */
import type { ReactElement } from 'react';
import { paperSettings } from './paperSettings';
import { Seal } from './Seal';
import './letterhead.css';

/** The heading of every official paper, between the seals of the division and the school. */
export function officialLetterhead(
  schoolName: string | null = 'School',
  region = paperSettings.region,
): ReactElement {
  return (
    <header className="official-header" data-print="official">
      <Seal of="division" />
      <div>
        <p className="official-country">{paperSettings.country}</p>
        <p className="official-department">{paperSettings.department}</p>
        <p className="official-region">{region}</p>
        <p className="official-division">{paperSettings.division}</p>
        <p className="official-school">{schoolName}</p>
      </div>
      <Seal of="school" />
    </header>
  );
}
