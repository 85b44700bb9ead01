import type { Loaded } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import type { AuditEvent } from '@/support/api';
import { type ProfileColumn, ProfileRecordTable } from './ProfileRecordTable';
import { type AuditLogGroup, groupAudit } from './recordGroups';
import { SectionGuard } from './SectionGuard';
import { TabSection } from './TabSection';
import { formatDateTime, labelFromKey } from './texts';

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
  onOpen: (group: AuditLogGroup) => void;
};

const intro = 'Select a log group to view every dated entry, actor, source, and detail.';

export function AuditTab({ module, search, onOpen }: Props) {
  const { access } = useWorkspace();
  return (
    <SectionGuard module={module} title="audit log">
      {(events) => (
        <TabSection
          eyebrow="Accountability"
          title="Audit activity grouped by log"
          // Otherwise an empty list would tell an adviser that no score was changed.
          text={access.canManageGovernance ? intro : `${intro} The principal also finds changed scores here.`}
          links={[['Open full audit log', `/audit-logs?q=${encodeURIComponent(search)}`]]}
        >
          <ProfileRecordTable
            columns={columns}
            rows={groupAudit(events)}
            empty="No audit activity is linked to this learner."
            onRowClick={onOpen}
          />
        </TabSection>
      )}
    </SectionGuard>
  );
}
