import type { SchoolContext } from '@/app/access/types';
import type { AuthUser } from '@/app/session/types';

/** The school the user belongs to, and the one that is being looked at when that is another. */
export function schoolLine({ assigned_school: assigned, school }: SchoolContext): string {
  const home = assigned?.name || school?.name || 'Authorized school workspace';
  const visiting = assigned?.id && school?.id && assigned.id !== school.id;
  return visiting ? `${home} · Viewing ${school.name}` : home;
}

export function currentAccess(context: SchoolContext, user: AuthUser): string {
  const roles = context.roles as { primary?: string } | null | undefined;
  return String(roles?.primary || user.role || 'Authorized user').replaceAll('_', ' ');
}

/** The post that a learner's photo is marked with; school-wide officers before those of a class. */
export function officerMark({ tavrel }: SchoolContext): 'SSLG officer' | 'Class officer / beadle' | null {
  const badges = tavrel?.student_badges;
  if (badges?.sslg_officers?.length) return 'SSLG officer';
  return badges?.class_officers?.length || badges?.beadles?.length ? 'Class officer / beadle' : null;
}
