/*
 * Shows a single event as a heading, its details and a list of facts, all from the event handed
 * in.
 */
import { FactList } from '@/app/ui/FactList';
import type { AuditEvent } from './records';
import { auditActionLabel, auditActorName, auditModuleLabel, formatAuditTime } from './texts';

export function EventFacts({ event }: { event: AuditEvent }) {
  const { id, action, details, username, user_id, created_at, client_source, ip_address } = event;
  // Derived from the action and used twice, above the heading and among the facts.
  const module = auditModuleLabel(action);
  // The fallbacks apply to empty values as well as missing ones, so a user id of 0 reads "System".
  return (
    <>
      <p className="eyebrow">
        {module} · Event #{id}
      </p>
      <h3>{auditActionLabel(action)}</h3>
      <p>{details || 'No additional event details were recorded.'}</p>
      <FactList
        facts={[
          ['Account', auditActorName(event)],
          ['Username', username || 'System service'],
          ['Occurred', formatAuditTime(created_at)],
          ['Module', module],
          ['Action key', action],
          ['Client source', client_source || 'api'],
          ['IP address', ip_address || 'Not recorded'],
          ['User ID', user_id || 'System'],
          ['Recorded details', details || 'No details recorded'],
        ]}
      />
    </>
  );
}
