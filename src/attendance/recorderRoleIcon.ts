import { BookOpen, IdCard, type LucideIcon, ShieldCheck, UserCheck, UserRound, Users } from 'lucide-react';

/** Who recorded or approved a mark. */
export type RecorderInfo = {
  name?: string | null;
  /** A role word such as `class_adviser`, `beadle` or `self`. */
  role?: string | null;
  /** A tooltip that the server wrote out. */
  details?: string | null;
};

const icons: Record<string, LucideIcon> = {
  teacher: BookOpen,
  subject_teacher: BookOpen,
  adviser: IdCard,
  class_adviser: IdCard,
  beadle: Users,
  student_beadle: Users,
  self: UserCheck,
  principal: ShieldCheck,
  admin: ShieldCheck,
  superadmin: ShieldCheck,
};

export function recorderRoleIcon(role: string | null | undefined): LucideIcon {
  return icons[(role ?? '').toLowerCase()] ?? UserRound;
}
