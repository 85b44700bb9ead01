import { groupedBy } from '@/app/groupedBy';
import { isReleaseNoteHeading, type PublicPageText, type TextSection } from '../pageText';

type Release = { version: string; notes: TextSection[] };

const versionOf = (heading: string) => /\b\d+\.\d+\.\d+\b/.exec(heading)?.[0] ?? 'Earlier';

/** The release notes by version, in the order in which they are written down: the newest first. */
export function changelogOf({ sections }: Pick<PublicPageText, 'sections'>): Release[] {
  const notes = sections.filter(([heading]) => isReleaseNoteHeading(heading));
  return [...groupedBy(notes, ([heading]) => versionOf(heading))].map(([version, own]) => ({
    version,
    notes: own,
  }));
}
