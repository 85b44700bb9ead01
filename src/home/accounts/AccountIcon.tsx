/*
 * Turns the role, kind, school and status of an account into icons for the account table, and
 * explains them in a legend. Where an icon stands alone, its word goes into the tooltip and the
 * accessible label; where the word is printed beside it, the icon is hidden from screen readers so
 * that nothing is read twice. Roles are matched by parts of their slug, kinds by a fixed table.
 */
import {
  BookOpen,
  CircleCheck,
  CircleX,
  House,
  KeyRound,
  type LucideIcon,
  Presentation,
  ShieldCheck,
  Users,
} from 'lucide-react';
import { assetUrl } from '@/app/config/addresses';
import { accountStatus, opensForOwner } from './accountRules';
import type { AccountKind, AccountRecord } from './records';
import './AccountIcon.css';

/**
 * The Record type makes the compiler ask for an icon as soon as a kind is added to AccountKind.
 */
const accountKindIcons: Record<AccountKind, LucideIcon> = {
  learner: BookOpen,
  family: Users,
  staff: ShieldCheck,
  system: KeyRound,
};

/**
 * The order decides, as a slug may fit more than one test: one that holds both "admin" and
 * "teacher" gets the shield, because that test comes first. A slug that fits none, such as
 * "nurse", ends with the key.
 */
function accountRoleIcon(role: string): LucideIcon {
  if (role === 'student') return BookOpen;
  if (role === 'parent' || role === 'guardian') return Users;
  if (role.includes('admin') || role === 'principal') return ShieldCheck;
  return role.includes('teacher') || role.includes('adviser') ? Presentation : KeyRound;
}

type Props = { icon: LucideIcon; label: string };

/** An icon that stands for a word, which it tells to whoever rests on it or can't see it. */
const AccountIcon = ({ icon: Icon, label }: Props) => (
  <span className="account-icon" title={label} role="img" aria-label={label}>
    <Icon size={18} aria-hidden />
  </span>
);

/** With its words: people look for them first, and a phone has nothing to rest on an icon with. */
export function RoleName({
  role,
  role_label,
  role_lock,
}: Pick<AccountRecord, 'role' | 'role_label' | 'role_lock'>) {
  const Icon = accountRoleIcon(role);
  return (
    <span className="account-role" title={role_lock ? `${role_label} · Identity-locked` : role_label}>
      <Icon size={18} aria-hidden /> {role_label}
    </span>
  );
}

export const KindIcon = ({ kind, label }: { kind: AccountKind; label: string }) => (
  <AccountIcon icon={accountKindIcons[kind]} label={label} />
);

/**
 * An empty name is treated like null, as a seal without a name would have neither a tooltip nor a
 * text to read out.
 */
export const SchoolIcon = ({ name }: { name: string | null }) =>
  name ? (
    <img className="account-icon__seal" src={assetUrl('school-seal.png')} alt={name} title={name} />
  ) : (
    <AccountIcon icon={House} label="Global account" />
  );

/** That someone has left, and when, is read; the rest is seen at a glance. */
export function StatusCell(account: Pick<AccountRecord, 'is_active' | 'left'>) {
  // Takes both the icon and the words from the account rules, so that the table agrees with the
  // rest of the pages. For somebody who has left the words stand alone.
  const icon = opensForOwner(account) ? CircleCheck : CircleX;
  const label = accountStatus(account);
  return account.left ? label : <AccountIcon icon={icon} label={label} />;
}

/**
 * Kept by hand beside the mappings above: an icon that changes there has to be changed here too.
 * The label is the key of its list item, so no two may be alike.
 */
const legend: [LucideIcon, string][] = [
  [BookOpen, 'Learner / student'],
  [Users, 'Family'],
  [Presentation, 'Teacher / adviser'],
  [ShieldCheck, 'Administrator'],
  [CircleCheck, 'Active'],
  [CircleX, 'Inactive'],
  [KeyRound, 'Reset password'],
];

export function AccountIconLegend() {
  return (
    <ul className="account-legend" aria-label="Account table icon legend">
      {legend.map(([Icon, label]) => (
        <li key={label}>
          <Icon size={16} aria-hidden /> {label}
        </li>
      ))}
      <li>
        <img className="account-icon__seal" src={assetUrl('school-seal.png')} alt="" /> School
      </li>
    </ul>
  );
}
