import type { SchoolContext } from '@/app/access/types';
import { getWorkMode } from '@/app/http/workMode';

/** The names under which the daily download keeps replies and the screens look them up. */

type Id = number | string;

/** `bootstrap`: the school and school year. The other identities begin with it. */
export function scopeIdentity({ school, school_year }: SchoolContext): string {
  return `${school?.id ?? 0}:${school_year?.id ?? 0}`;
}

export function attendanceIdentity(context: SchoolContext, sectionId: Id, date: string): string {
  return `${scopeIdentity(context)}:${sectionId}:${date}`;
}

export function classRecordIdentity(context: SchoolContext, loadId: Id, period: Id): string {
  return `${scopeIdentity(context)}:${loadId}:${period}`;
}

/** `sf2-options`: what an SF2 shows also depends on the function that the user performs. */
export function sf2ScopeIdentity(context: SchoolContext): string {
  return `${scopeIdentity(context)}:${getWorkMode() || 'default'}`;
}

/** Without a term the report covers the whole month. */
export function sf2Identity(
  context: SchoolContext,
  report: { sectionId: Id; month: string; term?: string; cumulative?: boolean },
): string {
  const { sectionId, month, term, cumulative } = report;
  return [sf2ScopeIdentity(context), sectionId, month, term || 'month', cumulative ? 1 : 0].join(':');
}
