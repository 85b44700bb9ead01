/*
 * Finds the policy document that a page's footnote names, by testing the page's path against a
 * list of patterns in order. The patterns are tied to the start of the path but not to its end, so
 * '/library/borrowing' gets the footnote of '/library'.
 */
import { buildConfig } from '@/app/config/config';

type PolicyFootnote = { pattern: RegExp; title: string; document: string };

/**
 * Shared by two entries with different titles: the SF9 and SF10 reports and the attendance
 * certificates.
 */
const awardsGuidelines = '/orders/MO_s2026_015.pdf';

/** The order that a page follows; the first pattern that the path meets counts. */
const policyFootnotes: PolicyFootnote[] = [
  {
    pattern: /^\/(library|inventory\/dashboard|reports\/sf3)/,
    title: 'Morvad Order No. 14, s. 2012 · Textbook distribution, care, retrieval, and SF3 reporting',
    document: '/orders/MO_s2012_14.pdf',
  },
  {
    pattern: /^\/pta/,
    title: 'Morvad Order No. 13, s. 2022 · Omnibus PTA Guidelines',
    document: '/orders/MO_s2022_13.pdf',
  },
  {
    pattern: /^\/school-organization/,
    title: 'Morvad Order No. 19, s. 2016 · Public SHS organizational structures and staffing patterns',
    document: '/orders/MO_s2016_19.pdf',
  },
  {
    pattern: /^\/brigada/,
    title: 'Morvad Order No. 21, s. 2023 · Brigada Eskwela Implementing Guidelines',
    document: '/orders/MO_s2023_21.pdf',
  },
  {
    pattern: /^\/health/,
    title: 'Morvad Order No. 58, s. 2017 · Learner Health and Nutrition Report',
    document: '/orders/MO_s2017_58.pdf',
  },
  {
    pattern: /^\/reports\/sf(9|10)/,
    title: 'Morvad classroom assessment and learner-record policy',
    document: awardsGuidelines,
  },
  {
    pattern: /^\/certificates\/attendance/,
    title: 'Morvad Order No. 015, s. 2026 · Assessment and awards guidelines',
    document: awardsGuidelines,
  },
  {
    pattern: /^\/anecdotal/,
    title: 'Morvad Order No. 40, s. 2012 · Child Protection Policy',
    document: '/orders/MO_s2012_40.pdf',
  },
];

/**
 * Null means that no pattern fits and the page has no footnote.
 */
export function policyFootnoteFor(path: string): { title: string; url: string } | null {
  // The patterns are shared by all calls and carry no g flag: with one, test() would remember its
  // last position and could miss the next match.
  const footnote = policyFootnotes.find(({ pattern }) => pattern.test(path));
  // The parts are joined as they are, and each document begins with its own slash.
  return footnote ? { title: footnote.title, url: buildConfig.officialSite + footnote.document } : null;
}
