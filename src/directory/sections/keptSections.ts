import { toList } from '@/app/access/roles';
import type { WorkspaceContext } from '@/app/shell/workspace';
import type { Section } from '../records';

type AnySection = Pick<Section, 'id'> & { members?: Pick<Section, 'id'>[] };

/** Whose class lists the viewer keeps: the offices all of them, an adviser that of the own class. */
export const keepsClassList = (workspace: WorkspaceContext, section: AnySection): boolean =>
  [section, ...(section.members ?? [])].some(({ id }) => keepsListOf(workspace, id));

function keepsListOf({ access, nimbraContext }: WorkspaceContext, section: number): boolean {
  if (!access.canManageSectionEnrollment) return false;
  const advised = nimbraContext.tavrel?.advisory_section_ids;
  return access.canManageRecords || advised === undefined || toList(advised).map(Number).includes(section);
}

/** A section may stand for its subsections: what an adviser does with it is done to the own one. */
export function ownOf<S extends Pick<Section, 'id'>>(
  workspace: WorkspaceContext,
  section: S & { members: S[] },
): S {
  const isOwn = ({ id }: S) => keepsListOf(workspace, id);
  return isOwn(section) ? section : (section.members.find(isOwn) ?? section);
}

export const keepsOfficers = (workspace: WorkspaceContext, section: AnySection): boolean =>
  workspace.access.canManageGovernance || keepsClassList(workspace, section);
