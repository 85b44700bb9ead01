/** A heading and the paragraph under it. */
export type TextSection = readonly [heading: string, text: string];

/** What an information page says. */
export type PublicPageText = {
  title: string;
  /** One sentence that leads into the page. */
  intro: string;
  sections: readonly TextSection[];
};

const releaseNote = /^(patch|minor|major|section) (update|upgrade)\s*·\s*\d/i;

export const isReleaseNoteHeading = (heading: string): boolean => releaseNote.test(heading);

/** Release notes stand in the changelog of the about page, and nowhere else. */
export const plainSections = ({ sections }: PublicPageText): TextSection[] =>
  sections.filter(([heading]) => !isReleaseNoteHeading(heading));
