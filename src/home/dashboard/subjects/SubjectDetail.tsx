/*
 * Shows one subject in a modal dialog, with its facts and a link to the catalog of its curriculum,
 * and offers editing and archiving to those who may manage subjects. Editing is left to the parent
 * through `onEdit`. Archiving happens here: first the question, then the request, then
 * `onArchived`, upon which the parent closes the dialog and reads its list again. After a failed
 * request the dialog stays open and shows the reason.
 */
import { ArrowLeft, Pencil, Trash2 } from 'lucide-react';
import { Link } from 'react-router';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { FactList } from '@/app/ui/FactList';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { deactivateRecord } from '@/directory/api';
import { curriculumLabel, curriculumPath } from '../tables';
import { type BrowsedSubject, subjectFacts } from './subjectRows';

type Props = {
  subject: BrowsedSubject;
  canManage: boolean;
  onBack: () => void;
  onEdit: () => void;
  onArchived: () => void;
};

export function SubjectDetail({ subject, canManage, onBack, onEdit, onArchived }: Props) {
  const { id, name, code, curriculum, description } = subject;
  // `busy` is null while nothing runs; the Archive button is disabled otherwise, so a second click
  // can't send the request twice.
  const { busy, outcome, run } = useOperation();
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Curriculum subjects' });

  async function archive() {
    const agreed = await confirmAction({
      text: `Archive ${name}? Existing class records will remain intact.`,
      confirmLabel: 'Archive',
      danger: true,
    });
    const fallback = 'The subject could not be archived.';
    // The order matters: without consent `run` isn't called and nothing is sent, and `onArchived`
    // waits for a truthy result, so a failure doesn't close the dialog.
    if (agreed && (await run('archive', () => deactivateRecord('subjects', id), fallback))) onArchived();
  }

  return (
    <ModalDialog
      open
      eyebrow={curriculumLabel(curriculum)}
      title={name}
      onClose={onBack}
      footer={
        <>
          <Button icon={ArrowLeft} onClick={onBack}>
            Back to subjects
          </Button>
          <Link className="button button--secondary" to={curriculumPath(curriculum)}>
            Open {curriculumLabel(curriculum)} catalog
          </Link>
          {canManage && (
            <>
              <Button variant="danger" icon={Trash2} disabled={busy !== null} onClick={archive}>
                Archive
              </Button>
              <Button variant="primary" icon={Pencil} onClick={onEdit}>
                Edit subject
              </Button>
            </>
          )}
        </>
      }
    >
      <p>{code || 'No subject code'}</p>
      <FactList facts={subjectFacts(subject)} />
      {description && <FactList facts={[['Description', description]]} />}
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
      {confirmationModal}
    </ModalDialog>
  );
}
