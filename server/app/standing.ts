import { everyFlag, type Flag, type Reach, type Standing } from '../core/viewer.ts';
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

/** What offices reach, the least first. Classes and children are less than any. */
const places: Reach[] = ['school', 'district', 'everywhere'];

/**
 * Whether these roles count one at a time. Together, what a teacher may know of some classes, a parent of some children or a
 * principal of one school would be open wherever an office reaches, unless that may know the same by itself.
 */
export function countApart(slugs: string[]): boolean {
  const reachOf = (slug: string) => Math.max(-1, ...roleOf(slug).reach.map((place) => places.indexOf(place)));
  const furthest = Math.max(...slugs.map(reachOf));
  const known = standingOf(slugs.filter((slug) => reachOf(slug) === furthest)).flags;
  return furthest >= 0 && slugs.some((slug) => roleOf(slug).flags.some((flag) => !known.has(flag)));
}

/** All flags under the names by which the client reads them. */
export function flagsFor(standing: Standing): Record<`can_${Flag}`, boolean> {
  const entries = everyFlag.map((flag) => [`can_${flag}`, standing.flags.has(flag)]);
  return Object.fromEntries(entries) as Record<`can_${Flag}`, boolean>;
}
