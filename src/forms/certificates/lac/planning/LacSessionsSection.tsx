/*
 * Shows the sessions of the loaded event as cards, each with its facilitators, its time and a
 * state of completion. Managers see how many completed a session, while a teacher sees only
 * whether it was completed by them. The buttons open dialogs through planning, and each depends on
 * a right taken from the register or from the session itself.
 */
import { ListChecks, Pencil, Plus, Trash2 } from 'lucide-react';
import { Card } from '@/app/ui/Card';
import { IconButton } from '@/app/ui/IconButton';
import type { LacSession } from '../../records';
import type { LacCertificates } from '../useLacCertificates';
import { sessionWhen } from './planningForms';
import './LacSessionsSection.css';

/** The sessions of an event: who leads them, and who completed them. */
export function LacSessionsSection({ page }: { page: LacCertificates }) {
  // Before the register is loaded, the empty object leaves every value undefined and the sessions
  // an empty list, so the next check ends the rendering.
  const { event, sessions = [], manager_view, can_complete_sessions, can_manage } = page.register.data ?? {};
  // With no sessions yet, those who manage or record completion still see the card and its
  // invitation to add one. A teacher sees nothing until there is a session.
  if (!event || !(manager_view || can_complete_sessions || sessions.length > 0)) return null;
  return (
    <Card
      title="LAC sessions"
      className="lac-planning"
      aside={
        <p className="eyebrow">
          Topics, facilitators, and participant completion determine each certificate citation.
        </p>
      }
      actions={
        can_manage && (
          <IconButton icon={Plus} label="Add LAC session" onClick={() => page.planning.editSession(null)} />
        )
      }
    >
      {sessions.length === 0 ? (
        <p>Add a session to select its topic, date, time, and facilitators.</p>
      ) : (
        <ul>
          {sessions.map((session) => (
            <SessionCard
              key={session.id}
              session={session}
              seesAll={Boolean(manager_view || can_complete_sessions)}
              canManage={Boolean(can_manage)}
              page={page}
            />
          ))}
        </ul>
      )}
    </Card>
  );
}

/**
 * The rights are worked out once in the section and passed as plain booleans, since the register
 * may leave them undefined.
 */
type CardProps = {
  session: LacSession;
  /** A teacher is told of the own completion alone. */
  seesAll: boolean;
  /**
   * Covers editing and removing. Recording completion does not depend on it.
   */
  canManage: boolean;
  page: LacCertificates;
};

/**
 * Completion is offered by the session's own can_complete, so someone who may not manage can still
 * record it. Removal needs both canManage and can_archive.
 */
function SessionCard({ session, seesAll, canManage, page: { planning } }: CardProps) {
  const { topic, facilitator_names, completed_teacher_ids, can_complete, can_archive } = session;
  // With seesAll this is the number of all who completed the session; three ids read '3
  // completed'.
  const count = completed_teacher_ids.length;
  // For a teacher, a single id in the list already means the own completion. This holds only as
  // long as the list carries no colleague's id for such a viewer; otherwise the card would credit
  // the teacher with it.
  const own = count > 0 ? 'Completed by you' : 'Not completed by you';
  return (
    <li>
      <div>
        <strong>{topic}</strong>
        <p>{sessionWhen(session)}</p>
        <p>
          {facilitator_names.join(', ') || 'Facilitator needed'} · {seesAll ? `${count} completed` : own}
        </p>
      </div>
      {canManage && (
        <IconButton
          icon={Pencil}
          title="Edit session"
          label={`Edit ${topic}`}
          onClick={() => planning.editSession(session)}
        />
      )}
      {can_complete && (
        <IconButton
          icon={ListChecks}
          title="Manage participant completion"
          label={`Manage completion for ${topic}`}
          onClick={() => planning.complete(session)}
        />
      )}
      {canManage && can_archive && (
        <IconButton
          icon={Trash2}
          title="Remove unused session"
          label={`Remove unused ${topic} session`}
          onClick={() => planning.removeSession(session)}
        />
      )}
    </li>
  );
}
