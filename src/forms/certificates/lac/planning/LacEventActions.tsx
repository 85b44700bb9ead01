/*
 * Offers managers the buttons to create, edit or remove a certificate event. Each button only asks
 * planning to open a dialog; nothing is saved or removed from here.
 */
import { Pencil, Plus, Trash2 } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import type { LacCertificates } from '../useLacCertificates';

/** Creates, changes and removes the events of faculty development. */
export function LacEventActions({ page: { frame, register, planning } }: { page: LacCertificates }) {
  // The right to manage comes from the frame, so nothing shows before that is there.
  if (!frame?.can_manage) return null;
  // Until a register with an event is loaded, only creating is offered. Removing also needs
  // can_archive on the event itself.
  const event = register.data?.event;
  return (
    <>
      <Button icon={Plus} onClick={() => planning.editEvent(null)}>
        Create certificate
      </Button>
      {event && (
        <Button icon={Pencil} onClick={() => planning.editEvent(event)}>
          Edit certificate
        </Button>
      )}
      {event?.can_archive && (
        <IconButton
          icon={Trash2}
          title="Remove unused event"
          label={`Remove unused ${event.title} event`}
          onClick={() => planning.removeEvent(event)}
        />
      )}
    </>
  );
}
