import { everyFlag, type Flag, type Standing } from '../core/viewer.ts';
import { hasOffice } from '../directory/reach.ts';
import { roleOf } from './roles.ts';

export function standingOf(slugs: string[], permissions: string[] = []): Standing {
  const [role = ''] = slugs;
  const held = slugs.map(roleOf);
  return {
    role,
    roles: [...new Set([...slugs, ...held.flatMap((entry) => entry.also ?? [])])],
    label: roleOf(role).label,
    viewerMode: roleOf(role).viewer,
    reach: new Set(held.flatMap((entry) => entry.reach)),
    scope: null,
    flags: new Set(held.flatMap((entry) => entry.flags)),
    capabilities: new Set([...held.flatMap((entry) => entry.capabilities), ...permissions]),
  };
}

/**
 * Whether these roles count one at a time. An office reaches the whole school: what a teacher may know of some classes, or a
 * parent of some children, it would open of everybody, unless the office may know the same by itself.
 */
export function countApart(slugs: string[]): boolean {
  const isOffice = (slug: string) => hasOffice(standingOf([slug]));
  const offices = slugs.filter(isOffice);
  const known = standingOf(offices).flags;
  const others = slugs.filter((slug) => !isOffice(slug));
  return offices.length > 0 && [...standingOf(others).flags].some((flag) => !known.has(flag));
}

/** All flags under the names by which the client reads them. */
export function flagsFor(standing: Standing): Record<`can_${Flag}`, boolean> {
  const entries = everyFlag.map((flag) => [`can_${flag}`, standing.flags.has(flag)]);
  return Object.fromEntries(entries) as Record<`can_${Flag}`, boolean>;
}
