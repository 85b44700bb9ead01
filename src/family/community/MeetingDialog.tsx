/*
 * Shows the facts of one meeting with its agenda file and attendance, and lets those with edit
 * rights change or archive it. Archiving and downloading run through one shared operation, whose
 * busy key shows which button is working and whose failure appears as a notice at the top. Editing
 * is left to the caller, who is also told when archiving has succeeded.
 */
import { Download } from 'lucide-react';
import { downloadFile } from '@/app/export/download';
import { useOperation } from '@/app/http/useOperation';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { FactList } from '@/app/ui/FactList';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { AttendancePanel } from './AttendancePanel';
import { archiveMeeting, getAgenda } from './api';
import { recordFacts } from './communityRecords';
import type { PtaMeeting } from './records';

type Props = {
  meeting: PtaMeeting;
  onEdit: () => void;
  onArchived: () => void;
  onClose: () => void;
};

/** What a meeting is about, and who comes to it. */
export function MeetingDialog({ meeting, onEdit, onArchived, onClose }: Props) {
  const { nimbraContext } = useWorkspace();
  // The keys given to run, archive and download, must match those compared with busy in the
  // buttons, or the wrong button or none shows progress.
  const { busy, outcome, run } = useOperation();
  const { confirmAction, confirmationModal } = useConfirmDialog();
  const { id, title, agenda_attachment_name: fileName } = meeting;

  // The order matters: a refused confirmation returns before any request is sent, and onArchived
  // follows only when run reports success. After a failure the dialog stays open with the message.
  async function archive() {
    const text = `Archive “${title}”? Attendance history will be retained.`;
    if (!(await confirmAction({ text, confirmLabel: 'Archive', danger: true }))) return;
    const year = { school_year_id: nimbraContext.school_year?.id };
    if (await run('archive', () => archiveMeeting(id, year))) onArchived();
  }
  // The file is fetched first and then saved under its own name, or under pta-agenda when the
  // meeting gives no name or an empty one.
  const download = () =>
    run('download', async () => downloadFile(await getAgenda(id), fileName || 'pta-agenda'));
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Parent–teacher partnership"
      title={title || 'Record details'}
      onClose={onClose}
      footer={
        <>
          {meeting.can_edit && (
            <>
              <Button onClick={onEdit}>Edit</Button>
              <Button variant="danger" busy={busy === 'archive'} onClick={() => void archive()}>
                Archive
              </Button>
            </>
          )}
          <CloseButton>Close</CloseButton>
        </>
      }
    >
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
      <FactList className="pta-facts" facts={recordFacts(meeting)} />
      {meeting.has_agenda_attachment && (
        <Button icon={Download} busy={busy === 'download'} onClick={() => void download()}>
          {fileName ? `Download ${fileName}` : 'Download agenda'}
        </Button>
      )}
      <AttendancePanel meeting={meeting} />
      {confirmationModal}
    </ModalDialog>
  );
}
