/*
 * Shows the release notes of aboutText by version, grouped once when the module loads. The five
 * newest versions are listed directly, and the others sit together in one fold.
 */
import { counted } from '@/app/ui/counted';
import { aboutText } from './aboutText';
import { changelogOf } from './changelogOf';
import './Changelog.css';

const releases = changelogOf(aboutText);
const newest = 5;

export function Changelog() {
  // The newest release comes first, so place 0 is the one that starts open. With 89 versions, the
  // fold's summary counts 84.
  const versions = releases.map(({ version, notes }, place) => (
    <details key={version} open={place === 0}>
      <summary>
        Version {version} <small>{counted(notes.length, 'update')}</small>
      </summary>
      {notes.map(([heading, text]) => (
        <div key={heading}>
          <h3>{heading}</h3>
          <p>{text}</p>
        </div>
      ))}
    </details>
  ));
  return (
    <section id="changelog" className="changelog" tabIndex={-1}>
      <p className="eyebrow">Release history</p>
      <h2>Changelog</h2>
      <p>Web, API, and signed Android changes are recorded here only.</p>
      {versions.slice(0, newest)}
      <details>
        <summary>{counted(versions.length - newest, 'older version')}</summary>
        {versions.slice(newest)}
      </details>
    </section>
  );
}
