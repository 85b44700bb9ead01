import type { SchoolContext } from '@/app/access/types';

/** The names under which the daily download keeps replies and the screens look them up. */

type Id = number | string;

/** The school and school year. */
export function scopeIdentity({ school, school_year }: SchoolContext): string {
  return `${school?.id ?? 0}:${school_year?.id ?? 0}`;
}

/**
 * `bootstrap` and `sf2-options`; the other identities begin with it. What a copy shows, and what may be written in it,
 * also depends on the function that the user performs.
 */
export function copyIdentity(context: SchoolContext): string {
  return `${scopeIdentity(context)}:${context.active_work_mode || 'default'}`;
}

export function attendanceIdentity(context: SchoolContext, sectionId: Id, date: string): string {
  return `${copyIdentity(context)}:${sectionId}:${date}`;
}

export function classRecordIdentity(context: SchoolContext, loadId: Id, period: Id): string {
  return `${copyIdentity(context)}:${loadId}:${period}`;
}

/** Without a term the report covers the whole month. */
export function sf2Identity(
  context: SchoolContext,
  report: { sectionId: Id; month: string; term?: string; cumulative?: boolean },
): string {
  const { sectionId, month, term, cumulative } = report;
  return [copyIdentity(context), sectionId, month, term || 'month', cumulative ? 1 : 0].join(':');
}
