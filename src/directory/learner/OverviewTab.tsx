/*
 * Lays out the first tab of the profile: a list of facts, two short notes and a grid of tiles that
 * lead to the other tabs. The learner must be loaded already, while audit and family arrive as
 * separate loads that may still be empty or failed, and the sheet renders in either case. Contact
 * rows are worked out from the family load and spliced into the facts. Selecting a tab's tile only
 * reports its key through onTab; the tab shown is the caller's state.
 */
import type { ReactNode } from 'react';
import type { Loaded } from '@/app/http/useLoad';
import { Badge } from '@/app/ui/Badge';
import { FactList } from '@/app/ui/FactList';
import { MetricTile } from '@/app/ui/MetricTile';
import { classifyRequestError } from '@/family/familyFailure';
import { contactFieldsOf } from '@/family/familyForms';
import type { FamilyParent, FamilyRecord } from '@/family/familyRecord';
import { pesoText } from '@/payments/money';
import type { AuditEvent } from '@/support/api';
import { SectionLabel } from '../SectionLabel';
import { learnerProfileTabs, type ProfileTab } from './profileTabs';
import { groupAudit } from './recordGroups';
import type { ProfileLearner } from './records';
import { TabSection } from './TabSection';
import { formatDateTime, labelFromKey } from './texts';

type Props = {
  learner: ProfileLearner;
  audit: Loaded<AuditEvent[]>;
  family: Loaded<FamilyRecord>;
  /**
   * A tab may be missing here, and its tile then reads "Open"; a count of 0 is kept and shown as
   * 0.
   */
  counts: Partial<Record<ProfileTab, number>>;
  onTab: (tab: ProfileTab) => void;
};

/** Whom to call about the learner; nothing for a reader who may not know the numbers. */
function numbersIn(family: Loaded<FamilyRecord>): [label: string, value: ReactNode][] {
  // Data wins over an error, so numbers already loaded stay when a later reload fails. Parents who
  // give no row vanish in the flattening.
  if (family.data) return family.data.parents.flatMap(numberOf);
  const { error, forbidden, notFound } = classifyRequestError(family);
  // No row appears when there is no error to report, or when the family is forbidden or not found.
  // Only other failures get the row below, so a reader without access isn't told that numbers
  // exist.
  if (!error || forbidden || notFound) return [];
  return [['Parents', 'Could not be loaded. “Refresh” tries again.']];
}

/**
 * Gives a list of one row or none, which lets numbersIn drop a parent by flattening instead of
 * filtering.
 */
function numberOf(parent: FamilyParent): [label: string, value: ReactNode][] {
  const { contact_number } = contactFieldsOf(parent);
  // The profile is optional: a parent without one is still listed, provided there is a number.
  if (!contact_number || parent.profile?.status === 'Deceased') return [];
  const link = <a href={`tel:${contact_number}`}>{contact_number}</a>;
  // Only the first relationship label is used, even if the parent has several.
  return [[`${parent.relationshipLabels[0]} · ${parent.displayName}`, link]];
}

export function OverviewTab({ learner, audit, family, counts, onTab }: Props) {
  // An absent or empty status is taken as "enrolled", for the badge and the fact alike. The
  // badge's tone ignores case, so "Enrolled" is a success too and any other status is a warning.
  const status = learner.enrollment_status || 'enrolled';
  // groupAudit sorts by the newest entry, so the first group holds the most recent action. With no
  // events, or none loaded, latest is undefined and the placeholder texts appear.
  const [latest] = groupAudit(audit.data ?? []);
  // Without a payment profile no payment tiles are drawn. A percentage of 66.666 reads "66.7%",
  // and the paid amount is left out when total_contributions is null, since that reader may see
  // the progress but not the sums.
  const payments = learner.payment_profile;
  return (
    <TabSection
      eyebrow="Core learner record"
      title="Profile, enrollment, and connected records"
      text="A consolidated, role-authorized view for academic follow-up and learner support."
      aside={
        <Badge tone={status.toLowerCase() === 'enrolled' ? 'success' : 'warning'}>
          {labelFromKey(status)}
        </Badge>
      }
    >
      <FactList
        className="profile-tab__facts"
        facts={[
          ['LRN', learner.lrn],
          ['Grade level', learner.grade_level && `Grade ${learner.grade_level}`],
          ['Section', learner.section_name && <SectionLabel name={learner.section_name} />],
          ['Sex', learner.sex],
          ['Birthdate', formatDateTime(learner.birthdate)],
          ['Enrollment status', labelFromKey(status)],
          ['Enrollment date', formatDateTime(learner.enrollment_date)],
          ['Contact number', learner.contact_number],
          ['Email', learner.email],
          ...numbersIn(family),
          [
            'LIS synchronization',
            learner.lis_synced_at ? formatDateTime(learner.lis_synced_at) : 'Not linked',
          ],
        ]}
      />
      <div className="profile-tab__tiles">
        <section className="profile-tab__insight">
          <h3>Latest recorded activity</h3>
          <p>{latest ? labelFromKey(latest.action) : 'No activity yet'}</p>
          <p>{latest ? formatDateTime(latest.latest) : 'This view updates as records are connected.'}</p>
        </section>
        <section className="profile-tab__insight">
          <h3>Data scope</h3>
          <p>Role-authorized profile</p>
          <p>Only records permitted for your current school, year, and assignment are shown.</p>
        </section>
      </div>
      <div className="profile-tab__tiles">
        {payments?.categories.map(({ category, percentage, paid }) => (
          <MetricTile
            key={category}
            label={`${category.toUpperCase()} payment completion`}
            value={`${Number(percentage).toFixed(1)}%`}
            hint={payments.total_contributions === null ? undefined : `${pesoText(paid)} paid`}
          />
        ))}
        {learnerProfileTabs.slice(1).map(({ key, label, icon }) => (
          <MetricTile
            key={key}
            icon={icon}
            label={label}
            value={counts[key] ?? 'Open'}
            onSelect={() => onTab(key)}
          />
        ))}
      </div>
    </TabSection>
  );
}
