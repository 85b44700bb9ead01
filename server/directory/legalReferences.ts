import type { LegalReference } from '../../src/directory/chartRecords.ts';

const site = process.env.VITE_OFFICIAL_SITE?.trim() || 'https://morvad.example';
export const officialSite = site.replace(/\/+$/, '');

/** An order of the department, by the name of its file on the official site. */
export const officialDocument = (title: string, note: string, file: string): LegalReference => ({
  title,
  note,
  url: `${officialSite}/orders/${file}`,
});
