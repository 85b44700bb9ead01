/*
 * Shows the one planning dialog that is open: the event editor, the session editor, session
 * completion, or the question before a removal. Which one it is comes from planning.opened, and
 * the records come from the loaded register. The order of the checks matters, since each one
 * narrows what may still be open, and removal is what remains at the end.
 */
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { removeLacEvent, removeLacSession } from '../../api';
import type { LacEvent, LacSession } from '../../records';
import type { LacCertificates } from '../useLacCertificates';
import { LacCompletionDialog } from './LacCompletionDialog';
import { LacEventEditor } from './LacEventEditor';
import { LacSessionEditor } from './LacSessionEditor';

export function LacPlanningDialogs({ page }: { page: LacCertificates }) {
  const { planning, register } = page;
  const { opened } = planning;
  const { data } = register;
  // The dialogs draw on the register, so none is shown until it is loaded.
  if (!opened || !data) return null;
  // This comes before the check for an event, because the first event is created when there is
  // none yet.
  if (opened.dialog === 'event') {
    return <LacEventEditor event={opened.event} register={data} planning={planning} />;
  }
  if (!data.event) return null;
  if (opened.dialog === 'session') {
    return (
      <LacSessionEditor session={opened.session} event={data.event} register={data} planning={planning} />
    );
  }
  if (opened.dialog === 'completion') {
    // For completion only the session id is kept, and the session is looked up on each render. The
    // dialog thus gets the newest completed ids, and disappears if the session is no longer in the
    // register.
    const session = data.sessions.find(({ id }) => id === opened.session);
    return session && <LacCompletionDialog session={session} register={data} planning={planning} />;
  }
  // True when no other session would be left: removing 4 from [4] gives true, from [4, 5] false.
  // Removing an event always gives false.
  const isLastSession = 'session' in opened && data.sessions.every(({ id }) => id === opened.session.id);
  return <Removal removed={opened} event={data.event} isLastSession={isLastSession} planning={planning} />;
}

type RemovalProps = {
  /**
   * Exactly one of the two is expected, and the key that is present tells which kind of record
   * goes.
   */
  removed: { event: LacEvent } | { session: LacSession };
  event: LacEvent;
  isLastSession: boolean;
  planning: LacCertificates['planning'];
};

/**
 * The warning about certificates without a session appears only when the last session goes and the
 * event has a text of its own to fall back on.
 */
function Removal({ removed, event, isLastSession, planning }: RemovalProps) {
  const { busy, failure, write, close } = planning;
  const isEvent = 'event' in removed;
  // The wording depends on the kind of record. An event without a recipient count is reported with
  // 0.
  const kept = isEvent
    ? `${removed.event.recipient_count ?? 0} draft recipient assignment(s) will stay in the archive for recovery.`
    : 'Its facilitator assignments will stay in the archive for recovery.';

  async function remove() {
    // A session is removed under its event, so both ids are needed; an event needs only its own.
    const send = () =>
      isEvent ? removeLacEvent(removed.event.id) : removeLacSession(event.id, removed.session.id);
    // The dialog closes only after success. A failure leaves it open, with the message shown and
    // the button free for another try.
    if (await write(send, 'This LAC record could not be removed.')) close();
  }

  return (
    <ModalDialog
      open
      size="sm"
      eyebrow="Manage created sessions"
      title={isEvent ? 'Remove unused certificate event?' : 'Remove unused LAC session?'}
      dismissible={!busy}
      onClose={close}
      footer={
        <>
          <Button disabled={busy} onClick={close}>
            Cancel
          </Button>
          <Button variant="danger-primary" disabled={busy} onClick={remove}>
            {busy ? 'Removing…' : 'Remove unused record'}
          </Button>
        </>
      }
    >
      <p>
        <strong>{isEvent ? removed.event.title : removed.session.topic}</strong> will disappear from the
        active list. {kept}
      </p>
      {isLastSession && event.body && (
        <Notice tone="warning">
          Without a session, the participants get certificates with the event’s own text.
        </Notice>
      )}
      {failure && <Notice tone="danger">{failure}</Notice>}
    </ModalDialog>
  );
}
