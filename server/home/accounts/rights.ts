import { accountStanding, heldRoles } from '../../app/accounts.ts';
import { everyRole, roleOf } from '../../app/roles.ts';
import { standingOf } from '../../app/standing.ts';
import { holders } from '../../core/callers.ts';
import type { Account, Standing } from '../../core/viewer.ts';
import { hasOffice, isLimited } from '../../directory/reach.ts';

export const accountManagers = holders('tavrel.accounts.write');
export const registrationReviewers = holders('tavrel.accounts.write', 'tavrel.registrations.review');

export const managesAccounts = ({ capabilities }: Standing) => capabilities.has('tavrel.accounts.write');

/** What someone does for others, not for themselves or their own classes. */
const isPower = (right: string) => /\.(write|manage)$/.test(right);

/** Whether someone may give these rights, and take them: nobody hands out more than they hold. */
function holdsAtLeast(manager: Standing, theirs: Standing): boolean {
  const reachesFurther = theirs.reach.has('everywhere') || theirs.reach.has('district');
  return (
    (!reachesFurther || manager.reach.has('everywhere')) &&
    !(isLimited(manager) && hasOffice(theirs)) &&
    [...theirs.capabilities].every((right) => !isPower(right) || manager.capabilities.has(right))
  );
}

export const mayManage = (manager: Standing, account: Account) =>
  holdsAtLeast(manager, accountStanding(account, null));

/** Two names of one role are one choice. */
const choices = everyRole.filter(
  (slug, at) => everyRole.findIndex((other) => roleOf(other).label === roleOf(slug).label) === at,
);

/** The name by which forms and filters know a role. */
const choiceOf = (slug: string) =>
  choices.find((choice) => roleOf(choice).label === roleOf(slug).label) ?? slug;

export const sameRoles = (choice: string) => everyRole.filter((slug) => choiceOf(slug) === choice);

export const roleChoices = (manager: Standing) =>
  choices.map((slug) => ({
    slug,
    label: roleOf(slug).label,
    assignable: holdsAtLeast(manager, standingOf([slug])),
  }));

const isOfStaff = (slug: string) => roleOf(slug).viewer === 'staff';

/** The roles as a form has them. That a teacher is also a parent follows from the family, and is no choice here. */
export function chosenRoles(account: Account) {
  const [role = '', ...others] = heldRoles(account);
  return {
    role: choiceOf(role),
    roles: [role, ...(isOfStaff(role) ? others.filter(isOfStaff) : [])].map(choiceOf),
  };
}

/** The columns of an account that gets these roles. */
export function roleColumns(account: Account | null, [role = '', ...others]: string[]) {
  const held = account ? heldRoles(account) : [];
  // Under the name that the account has it by.
  const named = (choice: string) => held.find((slug) => choiceOf(slug) === choice) ?? choice;
  // A slip that made a parent alone of somebody leaves them the way in as one.
  const isParent = account !== null && account.parent_id !== null;
  const family = isOfStaff(role) ? held.slice(isParent ? 0 : 1).filter((slug) => !isOfStaff(slug)) : [];
  const roles = [...others.map(named), ...family];
  const switches = family.length > 0 || (account !== null && account.work_modes !== '[]');
  const workModes = switches && roles.length > 0 ? [named(role), ...roles] : [];
  const active = account?.active_work_mode ?? null;
  const isHeld = active !== null && [named(role), ...roles].includes(active);
  return {
    role: named(role),
    roles: JSON.stringify(roles),
    work_modes: JSON.stringify(workModes),
    active_work_mode: isHeld ? active : null,
  };
}
