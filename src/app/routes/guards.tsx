/*
 * Wraps routed pages and shows a refusal in place of those that the account may not open. Each
 * guard reads the access flags from the workspace, so it must be rendered inside one, and leaves
 * the choice between page and refusal to one shared function.
 */
import type { ReactNode } from 'react';
import { useAuth } from '@/app/session/useAuth';
import { featureVisible } from '@/app/shell/featureVisible';
import { useWorkspace } from '@/app/shell/workspace';
import { StatePanel } from '@/app/ui/StatePanel';
import { healthTests, inventoryTests, refusals, schoolFormTests } from './guardRules';

type Guarded = { children: ReactNode };

/**
 * The children are mere elements until they are returned, so a refused page never mounts and its
 * effects and requests don't start.
 */
function passOr(refusal: keyof typeof refusals, allowed: boolean, children: ReactNode): ReactNode {
  return allowed ? children : <StatePanel type="forbidden" wholePage {...refusals[refusal]} />;
}

/**
 * The permission has no default here, so each route must name its rule.
 */
export function InventoryRouteGuard(props: Guarded & { permission: keyof typeof inventoryTests }) {
  const { access } = useWorkspace();
  return passOr('inventory', inventoryTests[props.permission](access), props.children);
}

/**
 * Without a form, the general rule applies and canViewSchoolForms decides.
 */
export function SchoolFormRouteGuard({
  form = 'any',
  children,
}: Guarded & { form?: keyof typeof schoolFormTests }) {
  const { access } = useWorkspace();
  return passOr('schoolForm', schoolFormTests[form](access), children);
}

/**
 * Without a permission, the rule for viewing applies.
 */
export function HealthRouteGuard({
  permission = 'view',
  children,
}: Guarded & { permission?: keyof typeof healthTests }) {
  const { access } = useWorkspace();
  return passOr('health', healthTests[permission](access), children);
}

export function ClassRecordRouteGuard({ children }: Guarded) {
  const { access } = useWorkspace();
  return passOr('classRecord', access.canViewTavrelRecord, children);
}

export function StaffOnlyRoute({ children }: Guarded) {
  const { access } = useWorkspace();
  return passOr('staffOnly', access.isStaff, children);
}

/** For a page that only those may open who find it in their menu, by the feature key that it has there. */
export function MenuRouteGuard({
  feature,
  refusal = 'menu',
  children,
}: Guarded & { feature: string; refusal?: keyof typeof refusals }) {
  const { access } = useWorkspace();
  const { user } = useAuth();
  return passOr(refusal, featureVisible(feature, access, user), children);
}
