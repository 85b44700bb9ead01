import { useWorkspace } from '@/app/shell/workspace';

/** Where teachers enter their own classes of this year; null for those who can't, or who plan for everyone. */
export function useOwnProgramTab(): string | null {
  const { access, nimbraContext } = useWorkspace();
  const isTeacher = access.isStaff && Boolean(nimbraContext.teacher?.id);
  const isPresent = nimbraContext.school_year?.is_current !== false;
  return isTeacher && isPresent && !access.canManageSchedules
    ? 'the “Teacher program” of “My profile”'
    : null;
}
