/*
 * Draws the part of the account form that sets roles, school, grade levels and sections. Every
 * value lives in the draft of the surrounding form: the fields read it and send partial changes
 * back. Changes of role pass through withPrimaryRole and withAdditionalRoles, which work on the
 * whole draft, since the main role and the list of roles depend on each other.
 */
import type { Draft } from '@/app/http/recordsAt';
import { ChoiceField } from '@/app/ui/ChoiceField';
import type { FieldOf } from '@/app/ui/useSaveForm';
import {
  additionalRoleChoices,
  identityLockedRoles,
  withAdditionalRoles,
  withPrimaryRole,
} from './accountRules';
import type { AccountDirectory, AccountFields, AccountRecord } from './records';
import { SeveralField, selectedOptionNumbers, selectedOptionTexts } from './SeveralField';

type Props = {
  /**
   * Gives the common props of a field by name, among them theirs, the value that a colleague has
   * saved.
   */
  field: FieldOf<AccountFields>;
  draft: Draft<AccountFields>;
  /**
   * Merges into the draft, so fields that must change together go in one call.
   */
  change: (fields: Partial<Draft<AccountFields>>) => void;
  /** Null for a new one. */
  account: AccountRecord | null;
  directory: AccountDirectory;
};

const choiceOf = ({ slug, label }: { slug: string; label: string }) => ({ value: slug, label });

/** What the account may do, and where. */
export function RightsFields({ field, draft, change, account, directory }: Props) {
  const { roles, schools, grade_levels, sections } = directory;
  // The one role that this identity is bound to, or an empty text for a new account and for one
  // without a lock.
  const lock = account?.role_lock ?? '';
  const isOwn = account?.is_own === true;
  // Covers locked accounts and also a role just picked in the draft, so the additional roles close
  // as soon as such a role is chosen.
  const hasOneRole = lock !== '' || identityLockedRoles.includes(draft.role);
  // A locked account is offered its own role even if the user may not assign it; otherwise the
  // field would have no choice for its value. Without a lock, just the assignable roles stand
  // here.
  const offered = roles.filter(({ slug, assignable }) => (lock ? slug === lock : assignable));
  // Both sides are compared as text, because the choices of the school field carry ids as strings
  // while the directory has numbers. Without a school in the draft all sections stay.
  const ofSchool = sections.filter(
    ({ school_id }) => !draft.school_id || String(school_id) === String(draft.school_id),
  );
  // Without a school, those of all stand here, and many share a name.
  const schoolOf = (id: number) =>
    draft.school_id ? '' : (schools.find((school) => school.id === id)?.name ?? '');
  // An account without a school is offered only to someone who may assign every role. For others
  // the blank choice is missing.
  const mayBeGlobal = roles.every(({ assignable }) => assignable);
  // The draft keeps the main role among the roles. It is taken out here, as it would otherwise
  // show up as an additional one.
  const additional = draft.roles.filter((role) => role !== draft.role);
  // The main role stands first, and has a field of its own.
  const theirs = (field('roles').theirs as string[] | undefined)?.slice(1);
  // The props after a spread of field(...) replace what the spread brought, so their order counts.
  // Choosing another school empties grade levels and sections in the same change, or scopes of the
  // former school would remain. For additional roles the colleague's version shows only when it
  // differs: saved roles teacher and adviser leave adviser, and if the draft has the same, nothing
  // is offered. One's own account has all these fields disabled.
  return (
    <>
      {isOwn && (
        <p className="form-grid__wide">Your own roles, scope and status are changed by another manager.</p>
      )}
      <ChoiceField
        label="Primary role"
        required
        choices={offered.map(choiceOf)}
        {...field('role')}
        disabled={lock !== '' || isOwn}
        hint={lock && 'This learner or family identity is permanently limited to its verified role.'}
        onChange={(role) => change(withPrimaryRole(draft, role))}
      />
      <ChoiceField
        label="School scope"
        blank={mayBeGlobal ? 'Global / none' : undefined}
        choices={schools.map(({ id, name }) => ({ value: String(id), label: name }))}
        {...field('school_id')}
        disabled={isOwn}
        onChange={(school_id) => change({ school_id, grade_level_ids: [], section_ids: [] })}
      />
      <SeveralField
        label="Additional roles"
        choices={additionalRoleChoices(roles, draft).map(choiceOf)}
        {...field('roles')}
        value={hasOneRole ? [] : additional}
        theirs={String(theirs) === String(additional) ? undefined : theirs}
        disabled={hasOneRole || isOwn}
        hint={
          hasOneRole
            ? 'Learner, parent, and guardian accounts cannot receive additional roles.'
            : 'Use Ctrl/Command to select more than one.'
        }
        onChange={(options) => change(withAdditionalRoles(draft, selectedOptionTexts(options)))}
        onTake={(saved: string[]) => change(withAdditionalRoles(draft, saved))}
      />
      <SeveralField
        label="Grade-level scope"
        choices={grade_levels.map(({ id, level }) => ({ value: String(id), label: `Grade ${level}` }))}
        {...field('grade_level_ids')}
        disabled={isOwn}
        hint="For head/master teachers; leave blank when section scope is sufficient."
        onChange={(options) => change({ grade_level_ids: selectedOptionNumbers(options) })}
        onTake={(saved: number[]) => change({ grade_level_ids: saved })}
      />
      <SeveralField
        label="Section / class scope"
        choices={ofSchool.map(({ id, name, grade_level, school_id }) => ({
          value: String(id),
          label: [`Grade ${grade_level} — ${name}`, schoolOf(school_id)].filter(Boolean).join(' · '),
        }))}
        {...field('section_ids')}
        disabled={isOwn}
        hint="Teachers also inherit sections from active class schedules and teaching loads."
        onChange={(options) => change({ section_ids: selectedOptionNumbers(options) })}
        onTake={(saved: number[]) => change({ section_ids: saved })}
      />
    </>
  );
}
