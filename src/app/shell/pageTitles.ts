/*
 * Gives a path its heading, and the browser tab its title made of that heading and the product's
 * name. The menu's labels are spread first and the literal entries after them, so a path found in
 * both takes the literal one.
 */
import { menuGroups } from './menuGroups';

const productTitle = 'Nimbra School Records';

/** A page is called by its menu label, except where the menu's short or long form doesn't suit a heading. */
export const pageTitles: Record<string, string> = {
  ...Object.fromEntries(menuGroups.flatMap(({ items }) => items.map(([path, label]) => [path, label]))),
  '/': 'Tavrel Overview',
  '/attendance/sf2': 'SF2 Report',
  '/certificates/attendance': 'Attendance Certificates',
  '/certificates/honors': 'Honors Certificates',
  '/inventory/settings': 'Inventory Settings',
  '/statistics': 'School Population Statistics',
  '/enrollment': 'Enrollment Management',
  '/enrollment/import-sf1': 'Import School Form 1',
  '/tracking/year-over-year': 'Year-over-Year Reading Progress',
  '/parents': 'Parents & Guardians',
  '/curriculum/matatag': 'MATATAG Curriculum',
  '/curriculum/k12': 'K-12 Legacy Curriculum',
  '/research-evaluation': 'Research Evaluation Module',
  '/documentation/flowchart': 'Tavrel System Flow',
};

/**
 * The whole path is the key, without patterns or prefixes: '/enrollment/import-sf1' needs its own
 * entry beside '/enrollment'.
 */
export const pageTitle = (path: string): string => pageTitles[path] ?? productTitle;

export const documentTitle = (path: string): string => `${pageTitle(path)} - ${productTitle}`;
