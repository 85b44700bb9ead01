import { dateLabel } from '@/app/dates/calendarDates';
import { deviceDate } from '@/app/dates/clock';
import type { ChartPerson, ChartPersonSubject, OrganizationChart } from '../chartRecords';
import { ageInYears, titleCaseText } from '../recordRules';
import type { Text } from '../records';

/** Vice President of `vice_president`; a title stays as it is. */
export const humanizeKey = (key?: Text): string => titleCaseText(key ?? '');

/** Grade 11 - Rizal (STEM), however it was typed: what stands in parentheses is a strand. */
export function titleCaseName(name?: Text): string {
  return (name ?? '')
    .toLowerCase()
    .replace(/(^|[^\p{L}\p{M}\p{N}'’])\p{L}/gu, (start) => start.toUpperCase())
    .replace(/\(.*?\)/g, (strand) => strand.toUpperCase());
}

function dateOf(birthdate?: Text): string | null {
  const date = /^\d{4}-\d{2}-\d{2}/.exec(birthdate ?? '')?.[0];
  return date && !Number.isNaN(Date.parse(date)) ? date : null;
}

export function formatBirthdate(birthdate?: Text): string {
  const date = dateOf(birthdate);
  return date ? dateLabel(date) : 'Birthdate not recorded';
}

export function ageText(birthdate?: Text, today = deviceDate()): string {
  const date = dateOf(birthdate);
  return date ? `${ageInYears(date, today)} years old` : 'Age not recorded';
}

/** What an office has in common in all classes: `secretary` of `class_secretary_2`. */
export function officerFamilyKey(position?: Text): string {
  return (position ?? '')
    .toLowerCase()
    .replace(/^class_/, '')
    .replace(/_[12]$/, '')
    .replace(/\s+[12]$/, '');
}

/** How charts write an office; a title stays as it is. */
export function officerFamilyLabel(key?: Text): string {
  return { pio: 'PIO', sgt_at_arms: 'Sergeant-at-Arms' }[key ?? ''] ?? humanizeKey(key);
}

const subjectName = (subject: ChartPersonSubject) => (typeof subject === 'string' ? subject : subject.name);

/** A subject and the terms in which the person teaches it. */
export function subjectParts(subject: ChartPersonSubject): { name: string; terms: string[] } {
  const terms = typeof subject === 'string' ? null : subject.terms;
  return { name: subjectName(subject), terms: (terms ?? []).map((term) => `Term ${term}`) };
}

export function gradeAndSection({ grade_level, section_name }: ChartPerson): string {
  return [grade_level && `Grade ${grade_level}`, section_name].filter(Boolean).join(' · ');
}

export function schoolYearText({ school_year, school_year_label }: OrganizationChart): string {
  const label = school_year?.year_label || school_year?.label || school_year_label;
  return `SY: ${label || 'Current school year'}`;
}
