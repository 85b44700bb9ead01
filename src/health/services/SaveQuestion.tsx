import { Button } from '@/app/ui/Button';
import { counted } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';

type Props = {
  service: string;
  /** The class whose list it is. */
  section: string;
  /** How many learners have no entry yet. */
  first: number;
  /** How many entries were changed. */
  changed: number;
  onClose: () => void;
  onSave: (withFirst: boolean) => void;
};

/** Nobody gets "No findings" without having been examined. */
export function SaveQuestion({ service, section, first, changed, onClose, onSave }: Props) {
  return (
    <ModalDialog
      open
      title="Was everyone examined?"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button variant={changed > 0 ? 'secondary' : 'primary'} onClick={() => onSave(true)}>
            Record “No findings” for {first}
          </Button>
          {changed > 0 && (
            <Button variant="primary" onClick={() => onSave(false)}>
              Save only what I entered ({changed})
            </Button>
          )}
        </>
      }
    >
      <p>
        {counted(first, 'learner')} of <strong>{section}</strong> {first === 1 ? 'has' : 'have'} no entry for{' '}
        {service} yet, and would get a first “No findings”, dated today.
      </p>
    </ModalDialog>
  );
}
