/*
 * Shows a learner's audit events as one row per log. SectionGuard hands over the loaded events,
 * groupAudit folds them into groups, and a click on a row passes the whole group to onOpen. The
 * tab keeps no state of its own.
 */
import type { Loaded } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import type { AuditEvent } from '@/support/api';
import { type ProfileColumn, ProfileRecordTable } from './ProfileRecordTable';
import { type AuditLogGroup, groupAudit } from './recordGroups';
import { SectionGuard } from './SectionGuard';
import { TabSection } from './TabSection';
import { formatDateTime, labelFromKey } from './texts';

/**
 * The columns read a finished group, not a single event, so Entries counts the events folded into
 * that row.
 */
const columns: ProfileColumn<AuditLogGroup>[] = [
  { label: 'Log', value: (group) => labelFromKey(group.action) },
  { label: 'Entries', value: (group) => group.entries.length },
  { label: 'Latest activity', value: (group) => formatDateTime(group.latest) },
  { label: 'Actors', value: (group) => group.actors.join(', ') },
  { label: 'Sources', value: (group) => group.sources.join(', ') },
];

type Props = {
  module: Loaded<AuditEvent[]>;
  /** By which the whole log is searched for the learner. */
  search: string;
  /**
   * Receives the group together with its entries, so a dialog can list them without another
   * request.
   */
  onOpen: (group: AuditLogGroup) => void;
};

/**
 * The search text is encoded because a name can hold spaces or signs that would break the query:
 * "Ana Reyes" becomes q=Ana%20Reyes.
 */
export function AuditTab({ module, search, onOpen }: Props) {
  // Access decides only whether the closing sentence appears; the table is built the same way for
  // every reader.
  const { access } = useWorkspace();
  return (
    <SectionGuard module={module} title="audit log">
      {(events) => (
        <TabSection
          eyebrow="Accountability"
          title="Audit activity grouped by log"
          text="Select a log group to view every dated entry, actor, source, and detail."
          links={[['Open full audit log', `/audit-logs?q=${encodeURIComponent(search)}`]]}
        >
          <ProfileRecordTable
            columns={columns}
            rows={groupAudit(events)}
            empty="No audit activity is linked to this learner."
            onRowClick={onOpen}
          />
          {/* An empty list would tell an adviser that no score was changed. */}
          {!access.canManageGovernance && (
            <p className="profile-tab__text">The principal also finds changed scores here.</p>
          )}
        </TabSection>
      )}
    </SectionGuard>
  );
}
