import { pageStorage, readJson, removeStorageSafely, writeStorageSafely } from '@/app/storage';
import { emptyRequestCache } from './requestCache';

/** The school and school year whose data the user asks for. */
export type SchoolScope = {
  actor_id?: number | null;
  home_school_id?: number | null;
  school_id?: number | null;
  school_year_id?: number | null;
};

const storageKey = 'nimbra_tavrel_scope';

let scope: SchoolScope = readJson<SchoolScope>(pageStorage('local'), storageKey) ?? {};

function positiveId(value: unknown): number | null {
  const id = Number(value ?? 0);
  return Number.isInteger(id) && id > 0 ? id : null;
}

export function currentScope(): SchoolScope {
  return scope;
}

function keep(next: SchoolScope): SchoolScope {
  emptyRequestCache();
  scope = next;
  writeStorageSafely(pageStorage('local'), storageKey, JSON.stringify(next));
  return next;
}

export function selectScope(choice: { school_id?: unknown; school_year_id?: unknown }): void {
  keep({
    actor_id: positiveId(scope.actor_id),
    home_school_id: positiveId(scope.home_school_id),
    school_id: positiveId(choice.school_id),
    school_year_id: positiveId(choice.school_year_id),
  });
}

/** Keeps the user's choice; another user, or another home school, starts at that home school. */
export function alignScopeWithUser(user: { id?: unknown; school_id?: unknown }): SchoolScope {
  const userId = positiveId(user.id);
  const homeId = positiveId(user.school_id);
  const changed = positiveId(scope.actor_id) !== userId || positiveId(scope.home_school_id) !== homeId;
  if (userId && changed) {
    return keep({ actor_id: userId, home_school_id: homeId, school_id: homeId, school_year_id: null });
  }
  return keep({
    actor_id: userId,
    home_school_id: homeId,
    school_id: positiveId(scope.school_id) ?? homeId,
    school_year_id: positiveId(scope.school_year_id),
  });
}

/** Whoever works in the current year has chosen none: this is the one that the workspace shows. */
let shownYear: number | null = null;

export function noteShownYear(id: unknown): void {
  shownYear = positiveId(id);
}

/** What the page is about, also after the next school year has begun elsewhere. */
export const shownScope = () => ({
  school_id: scope.school_id,
  school_year_id: scope.school_year_id ?? shownYear,
});

/** In this page alone, where the device keeps that of somebody else by now. */
export function clearScope(inPageAlone = false): void {
  emptyRequestCache();
  scope = {};
  shownYear = null;
  if (!inPageAlone) removeStorageSafely(pageStorage('local'), storageKey);
}
