/*
 * Draws the dashboard's heading with the link to attendance: a plain title for students and
 * families, and for others also the role, school and year in which they are acting.
 */
import { useWorkspace } from '@/app/shell/workspace';
import { PageHeader } from '@/app/ui/PageHeader';
import { AttendanceLink } from './AttendanceLink';
import type { DashboardRole } from './roles';

export function DashboardHeader({ role }: { role: DashboardRole }) {
  const { nimbraContext: context, access } = useWorkspace();
  if (access.isStudent || access.isFamily) {
    return <PageHeader eyebrow="Your workspace" title="Dashboard" actions={<AttendanceLink />} />;
  }
  // An empty name falls back as well as a missing one. Without a role label, the title stands in:
  // "Subject teacher dashboard" gives "Subject teacher".
  const school = context.school?.name || 'Assigned school';
  const year = context.school_year?.label || 'Current school year';
  return (
    <PageHeader
      eyebrow={role.level}
      title={role.title}
      description={
        <>
          Active role: <strong>{context.role_label || role.title.replace(/ dashboard$/, '')}</strong> ·
          Authorized scope: <strong>{[school, context.scope_label, year].filter(Boolean).join(' · ')}</strong>
        </>
      }
      about={role.description}
      actions={<AttendanceLink />}
    />
  );
}
