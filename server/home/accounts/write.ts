/*
 * Creates, changes and closes accounts, and resets their passwords. Work on an existing account
 * starts with requireManageable, which gives the stored row and the record as shown: changes are
 * judged against the shown one and written to the stored one. The fields fall into identity and
 * rights, and an update checks and writes the rights only if one of them differs. The checks
 * refuse by throwing an error for the form. Names go to the users row and to the person's own
 * record, and call.event gets a text of what was done.
 */
import { joinPersonName } from '../../../src/app/personNames.ts';
import { identityLockedRoles } from '../../../src/home/accounts/accountRules.ts';
import type { AccountFields, AccountRecord, OpenedRecord } from '../../../src/home/accounts/records.ts';
import { accountsNamed } from '../../app/accounts.ts';
import { closeChallenges } from '../../app/challenges.ts';
import { readParentUsername } from '../../app/parentUsername.ts';
import { hashPassword } from '../../app/passwords.ts';
import { roleOf } from '../../app/roles.ts';
import { isSamePerson } from '../../app/samePerson.ts';
import { schoolsInReach, signOutEverywhere } from '../../app/viewer.ts';
import { nameLearner, renamedText } from '../../core/audit.ts';
import { changedNames, fieldWords, upToDateBody } from '../../core/changes.ts';
import { forbidden, invalid } from '../../core/errors.ts';
import { emailAddress, flag, id, ids, optional, personName, readFields, text } from '../../core/fields.ts';
import { type Call, pathId } from '../../core/request.ts';
import { outcomeOf, type Steps } from '../../core/steps.ts';
import type { Account } from '../../core/viewer.ts';
import { chosenPassword, resetPassword } from '../../directory/accounts.ts';
import { requireMayAppoint } from '../../directory/governance.ts';
import { idList, isLimited, isWithinScope } from '../../directory/reach.ts';
import { keepFormerHeads } from '../../directory/schoolHeads.ts';
import { passOnCash } from '../../payments/remittances.ts';
import { shutOutFormerUser } from './formerUser.ts';
import { accountInReach } from './list.ts';
import { joinPersonRecord } from './personRecord.ts';
import { namePresentAdvisers } from './presentAdvisers.ts';
import { roleChoices, roleColumns } from './rights.ts';

/**
 * The keys are also column names: createAccount builds its INSERT from them, so a key added here
 * needs a column in users.
 */
const identity = {
  username: text(100),
  email: optional(emailAddress),
  firstname: personName(),
  middlename: optional(personName()),
  lastname: personName(),
  suffix: optional(personName(20)),
  position: optional(text(100)),
};
/**
 * Whatever is listed here counts as a right: through rightsFields, a change to it makes
 * updateAccount run the further checks and saveRights.
 */
const rights = {
  role: text(40),
  school_id: optional(id),
  is_active: flag,
  grade_level_ids: optional(ids, []),
  section_ids: optional(ids, []),
};

/**
 * The main role comes first and none comes twice: role a with the roles b and a gives a, b.
 * roleColumns and requireAssignable rely on that order.
 */
function readAccount(body: Record<string, unknown>): AccountFields {
  const { roles } = body;
  // A body without roles passes, but null doesn't, as it is no array. Whether a name is that of a
  // role shows later, in requireAssignable.
  if (roles !== undefined && !(Array.isArray(roles) && roles.every((role) => typeof role === 'string'))) {
    throw invalid({ roles: ['The roles must be a list.'] });
  }
  const fields = readFields(body, { ...identity, ...rights });
  return { ...fields, roles: [...new Set([fields.role, ...((roles ?? []) as string[])])] };
}

export function* createAccount(call: Call): Steps<OpenedRecord | null> {
  const { db, body } = call;
  const account = { ...readAccount(body), is_active: true };
  requireAssignable(call, account);
  requireParentRole(account);
  requireWithinScope(call, account);
  requireMayAppoint(call.viewer, account.position);
  const password_hash = yield* outcomeOf(hashPassword(chosenPassword(body)));
  // Comes after the yield, so that it also sees a name taken while the hash was being made.
  // Nothing yields between this and the INSERT.
  requireFree(call, account, null);
  // What remains in person is stored as it is. Roles and classes are taken out because their
  // columns have another form, is_active because the INSERT leaves it to the table.
  const { is_active: _, roles, role: _main, grade_level_ids, section_ids, ...person } = account;
  const values = {
    ...person,
    ...roleColumns(null, roles),
    grade_scope: idList(grade_level_ids),
    section_scope: idList(section_ids),
    password_hash,
    password_change_required: true,
  };
  // Columns and parameters come from the same keys, so they can't get out of step: username and
  // email would give (username, email) VALUES (:username, :email).
  const columns = Object.keys(values);
  const created = db.run(
    `INSERT INTO users (${columns.join(', ')}) VALUES (${columns.map((name) => `:${name}`).join(', ')})`,
    values,
  );
  call.event.subject_id = String(created.id);
  call.event.details = `${joinPersonName(account)} (${account.username}): ${rolesText(account)}`;
  return namePresentAdvisers(call, created.id, joinPersonRecord(call, created.id));
}

/**
 * As JSON, lists are compared by content. Their order counts: [7, 8] and [8, 7] differ.
 */
const differ = (one: AccountFields, other: AccountFields, names: (keyof AccountFields)[]) =>
  names.some((name) => JSON.stringify(one[name]) !== JSON.stringify(other[name]));
/**
 * The roles have no reader above, since readAccount checks them itself, but changing them changes
 * rights.
 */
const rightsFields = Object.keys({ ...rights, roles: null }) as (keyof AccountFields)[];

/** Writes what the manager has changed; what a colleague has changed meanwhile stays, or is asked about. */
export function updateAccount(call: Call): OpenedRecord | null {
  const { shown, stored } = requireManageable(call);
  const { school_year_id: _, ...body } = call.body;
  const account = readAccount(upToDateBody({ ...call, body }, shown));
  saveIdentity(call, stored, shown, account);
  const hasOtherRights = differ(account, shown, rightsFields);
  // An account that keeps its username and roles isn't held to this, so its other fields can still
  // be corrected.
  if (differ(account, shown, ['username', 'roles'])) requireParentRole(account);
  if (hasOtherRights) {
    requireChangeable(shown, account);
    requireAssignable(call, account);
    requireWithinScope(call, account, shown);
    saveRights(call, stored, shown, account);
  }
  const changed = fieldWords(changedNames(shown, account));
  // A text that saveIdentity or saveRights has left stays. A learner isn't named again, as
  // nameLearner has done that.
  call.event.details ??= stored.student_id ? changed : `${ownerText(shown)}: ${changed}`;
  const opened = shutOutFormerUser(call, stored, joinPersonRecord(call, stored.id));
  return hasOtherRights ? namePresentAdvisers(call, stored.id, opened) : opened;
}

function requireChangeable(shown: AccountRecord, { roles, is_active }: AccountFields): void {
  if (shown.is_own) throw forbidden('Your own roles, scope and status are changed by someone else.');
  // Refuses only the step from inactive to active, and only where is_parent is false: a former
  // teacher who is also a parent may be let in again.
  if (is_active && !shown.is_active && shown.left?.is_parent === false) {
    throw invalid({ is_active: ['This teacher has left, as the personnel record says. Correct it first.'] });
  }
  // The roles are joined by commas, so a second one breaks the match: "student,teacher" isn't
  // "student".
  if (shown.role_lock && roles.join() !== shown.role_lock) {
    throw invalid({ role: ['This identity is limited to its verified role.'] });
  }
}

function saveIdentity(call: Call, stored: Account, shown: AccountFields, account: AccountFields): void {
  const { db } = call;
  const { username, email, position } = account;
  const changed = (...names: (keyof AccountFields)[]) => differ(account, shown, names);
  // Only names that change are checked, so an older clash doesn't block the correction of a
  // surname.
  const names = { ...(changed('username') && { username }), ...(changed('email') && { email }) };
  requireFree(call, { ...names, roles: account.roles, school_id: account.school_id }, stored);
  requireOwner(call, stored, account);
  requireMayAppoint(call.viewer, position, shown.position);
  db.run(
    `UPDATE users SET username = :username, email = :email, firstname = :firstname, middlename = :middlename,
       lastname = :lastname, suffix = :suffix, position = :position WHERE id = :id`,
    { ...nameOf(account), username, email, position, id: stored.id },
  );
  // The former address may be a stranger's, and have got a link to choose a password.
  if (changed('email')) closeChallenges(db, stored.id);
  if (changed('firstname', 'middlename', 'lastname', 'suffix')) renamePerson(call, stored, account);
  if (stored.student_id) nameLearner(call.event, [stored.student_id]);
  else call.event.details = renamedText(shown, account);
  if (stored.teacher_id && changed('position')) {
    // Runs while the teacher's row still has the former position, which the next statement
    // overwrites.
    keepFormerHeads(db, stored.school_id);
    db.run('UPDATE teachers SET position = ? WHERE id = ?', [position, stored.teacher_id]);
  }
}

/** Whoever asks who gave or took these rights looks for the person. */
const ownerText = ({ full_name, username }: AccountRecord) => `${full_name} (${username})`;
const rolesText = ({ roles }: AccountFields) => roles.map((role) => roleOf(role).label).join(', ');

function saveRights(call: Call, stored: Account, shown: AccountRecord, account: AccountFields): void {
  const { db, now } = call;
  // A text about the name may be there already, so the roles are put behind it. The filter drops
  // an empty first part along with its separator.
  if (differ(account, shown, ['roles'])) {
    const roles = `${ownerText(shown)}: ${rolesText(shown)} → ${rolesText(account)}`;
    call.event.details = [call.event.details, roles].filter(Boolean).join(' · ');
  }
  // roleColumns needs the row from before: it takes from there the name under which a role is
  // held, the family roles of staff, and the work mode if that is still among the roles.
  db.run(
    `UPDATE users SET role = :role, roles = :roles, work_modes = :work_modes, active_work_mode = :active_work_mode,
       school_id = :school_id, is_active = :is_active, grade_scope = :grades, section_scope = :sections
     WHERE id = :id`,
    {
      ...roleColumns(stored, account.roles),
      school_id: account.school_id,
      is_active: account.is_active,
      grades: idList(account.grade_level_ids),
      sections: idList(account.section_ids),
      id: stored.id,
    },
  );
  if (!account.is_active) signOutEverywhere(db, stored.id, now);
  // Runs when the status flips in either direction, not with other changes of rights.
  if (account.is_active !== shown.is_active) passOnCash(call, stored);
}

export function deactivateAccount(call: Call): null {
  const { stored, shown } = requireManageable(call);
  if (shown.is_own) throw forbidden('Your own account is closed by someone else.');
  // The row stays and only the flag changes, so the username remains taken and isDeactivated can
  // find it.
  call.db.run('UPDATE users SET is_active = 0 WHERE id = ?', [stored.id]);
  signOutEverywhere(call.db, stored.id, call.now);
  // Closing an account that is closed already passes nothing on again.
  if (shown.is_active) passOnCash(call, stored);
  call.event.details = shown.full_name;
  return null;
}

/** The one that a request to create it describes. */
export function isDeactivated({ db, body }: Call): boolean {
  // Read by the same rule as in createAccount, so that it compares equal to what was stored there.
  const { username } = readFields(body, { username: identity.username });
  return db.get('SELECT 1 FROM users WHERE username = ? AND is_active = 0', [username]) !== undefined;
}

export function resetAccountPassword(call: Call) {
  const { stored, shown } = requireManageable(call);
  if (stored.student_id) nameLearner(call.event, [stored.student_id]);
  else call.event.details = shown.full_name;
  return resetPassword(call, stored.id, stored.student_id !== null);
}

/**
 * The gate before an update, a deactivation and a password reset. Being in reach isn't enough:
 * can_edit has to allow it too.
 */
function requireManageable(call: Call) {
  const account = accountInReach(call, pathId(call));
  if (!account.shown.can_edit) throw forbidden('This account has more rights than yours.');
  return account;
}

/** By another role, the account would never open the child, also once that is corrected. */
function requireParentRole({ username, roles }: AccountFields): void {
  // One role outside the family is enough to refuse a parent's username, even beside a family
  // role. Other usernames pass at once.
  if (!readParentUsername(username) || roles.every((role) => roleOf(role).viewer === 'family')) return;
  throw invalid({ role: ['This is the username of a parent. Choose the role “Parent / Guardian”.'] });
}

/**
 * Judges the whole account, not just what has changed: adding a section fails, too, if the account
 * has a role that this manager can't assign.
 */
function requireAssignable(
  call: Call,
  { roles, school_id, grade_level_ids, section_ids }: AccountFields,
): void {
  const { db, viewer } = call;
  const assignable = roleChoices(viewer).filter((choice) => choice.assignable);
  // The choices have one name for each label, so a second name of the same role is refused here.
  const refused = roles.find((role) => !assignable.some(({ slug }) => slug === role));
  // The message goes to the field at fault: role for the first entry, roles for a later one.
  if (refused) {
    throw invalid({
      [refused === roles[0] ? 'role' : 'roles']: [`You can't assign the role ${roleOf(refused).label}.`],
    });
  }
  if (roles.length > 1 && roles.some((role) => identityLockedRoles.includes(role))) {
    throw invalid({ roles: ['Learner, parent, and guardian accounts cannot receive additional roles.'] });
  }
  const schools = schoolsInReach(db, viewer.account, viewer);
  // Only someone who reaches everywhere may leave the school empty.
  const isWithin =
    school_id === null ? viewer.reach.has('everywhere') : schools.some((one) => one.id === school_id);
  if (!isWithin) throw invalid({ school_id: ['Choose a school that you manage.'] });
  // Counts the chosen sections that exist in this school, or in any if none is given. Ids 5, 5 and
  // 9 need a count of 2, as IN finds a row once and the Set below drops the repetition.
  const { n: known } = db.get<{ n: number }>(
    `SELECT COUNT(*) AS n FROM sections WHERE id IN (SELECT value FROM json_each(:ids))
       AND (:school IS NULL OR school_id = :school)`,
    { ids: idList(section_ids), school: school_id },
  ) as { n: number };
  if (known !== new Set(section_ids).size) {
    throw invalid({ section_ids: ['Choose sections of the school above.'] });
  }
  const levels = db.all<{ id: number }>('SELECT id FROM grade_levels').map((grade) => grade.id);
  if (!grade_level_ids.every((level) => levels.includes(level))) {
    throw invalid({ grade_level_ids: ['A chosen grade level was not found.'] });
  }
}

/** Who manages accounts for a part of the school opens no class outside of it; what an account has already, it keeps. */
function requireWithinScope({ db, viewer }: Call, account: AccountFields, held?: AccountFields): void {
  // On creation there is no held, so each grade is checked. If the account has 7 and 9, the
  // viewer's scope is 7 and the form says 7, 8 and 9, only 8 is refused. A limited viewer without
  // a scope can add none.
  const grade = account.grade_level_ids.find(
    (one) => !held?.grade_level_ids.includes(one) && isLimited(viewer) && !viewer.scope?.grades.includes(one),
  );
  const section = account.section_ids.find(
    (one) => !held?.section_ids.includes(one) && !isWithinScope(db, viewer, one),
  );
  const refusal = ["You can't assign classes outside of your own scope."];
  if (grade !== undefined) throw invalid({ grade_level_ids: refusal });
  if (section !== undefined) throw invalid({ section_ids: refusal });
}

/**
 * People sign in with the username, the e-mail address or an LRN, their own or a child's: nobody may have one by which
 * another comes in.
 */
function requireFree({ db }: Call, names: Partial<AccountFields>, own: Account | null): void {
  for (const field of ['username', 'email'] as const) {
    const name = names[field];
    if (!name) continue;
    // In an update the account itself doesn't count as another. On creation own is null, and
    // nobody is left out.
    const others = accountsNamed(db, name).filter(({ id }) => id !== own?.id);
    // The account that is made for the learner, or was made before.
    const joins = field === 'username' && names.roles?.[0] === 'student' && !own?.student_id;
    // An LRN is kept for its learner before they have an account: as the username of a new teacher
    // it is refused, as that of a new student it passes by way of joins. As an e-mail address it
    // never joins.
    const withoutAccount = `SELECT 1 FROM learners l
      WHERE lrn = ? AND NOT EXISTS (SELECT 1 FROM users u WHERE u.student_id = l.id)`;
    if (others.length === 0 && (joins || !db.get(withoutAccount, [name]))) continue;
    // The list hides these: whoever comes back to the school has one.
    const isInactive = others.some(
      ({ is_active, school_id }) => !is_active && school_id === (names.school_id ?? null),
    );
    const text = isInactive
      ? 'An inactive account has this. If it is this person’s, find it in the list with the status “Inactive”, and activate it again. Somebody else needs another one.'
      : 'Someone else signs in with this.';
    throw invalid({ [field]: [text] });
  }
}

/**
 * A wrong parent with other children here has kept the account. By the name of the right one, that would read about these.
 */
function requireOwner({ db }: Call, stored: Account, account: AccountFields): void {
  const { lrn } = readParentUsername(account.username) ?? {};
  if (!lrn || !stored.parent_id || stored.teacher_id || isSamePerson(stored, account)) return;
  // The join only makes sure that this parent has a child here, whichever it is. If that is
  // learner 1, the LRN of learner 2 is refused and that of learner 1 passes. Without children
  // there is no row, and the username passes.
  const isOthers = db.get(
    `SELECT 1 FROM learners l JOIN family_links f ON f.parent_id = :parent
     WHERE l.lrn = :lrn AND l.id NOT IN (SELECT learner_id FROM family_links WHERE parent_id = :parent)`,
    { lrn, parent: stored.parent_id },
  );
  if (!isOthers) return;
  const whose = `It opens the records of other children, those of ${stored.spoken_name}.`;
  throw invalid({
    username: [`${whose} Enter F, M or G and the LRN of one of them. Somebody else gets a new account.`],
  });
}

/**
 * The keys match the parameters of both statements that write a name.
 */
const nameOf = ({ firstname, middlename, lastname, suffix }: AccountFields) => ({
  firstname,
  middlename,
  lastname,
  suffix,
});

/** The person's own record, by which all pages and papers name them. */
function renamePerson(
  { db }: Call,
  { student_id, teacher_id, parent_id }: Account,
  name: AccountFields,
): void {
  // The first id that is set decides: a teacher who is also a parent is renamed among the
  // teachers. With no id at all, person is null, and id = NULL matches no row.
  const [table, person] = student_id
    ? ['learners', student_id]
    : teacher_id
      ? ['teachers', teacher_id]
      : ['parents', parent_id];
  db.run(
    `UPDATE ${table} SET firstname = :firstname, middlename = :middlename, lastname = :lastname, suffix = :suffix
     WHERE id = :person`,
    { ...nameOf(name), person },
  );
}
