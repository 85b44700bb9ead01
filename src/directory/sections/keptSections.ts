import { toList } from '@/app/access/roles';
import type { WorkspaceContext } from '@/app/shell/workspace';
import type { Section } from '../records';

type AnySection = Pick<Section, 'id'> & { members?: Pick<Section, 'id'>[] };

/** Whose class lists the viewer keeps: the offices all of them, an adviser that of the own class. */
export function keepsClassList({ access, nimbraContext }: WorkspaceContext, section: AnySection): boolean {
  if (!access.canManageSectionEnrollment) return false;
  const advised = nimbraContext.tavrel?.advisory_section_ids;
  if (access.canManageRecords || advised === undefined) return true;
  const own = toList(advised).map(Number);
  return [section, ...(section.members ?? [])].some(({ id }) => own.includes(id));
}

export const keepsOfficers = (workspace: WorkspaceContext, section: AnySection): boolean =>
  workspace.access.canManageGovernance || keepsClassList(workspace, section);
