/*
 * Shows any record as a list of facts in a dialog and offers it for printing. The presence of a
 * record is what opens the dialog, so the parent closes it by clearing the record in `onClose`.
 * Title and eyebrow serve twice, as the dialog's heading and as the slip's title and subtitle.
 */
import { useWorkspace } from '@/app/shell/workspace';
import { counted } from '@/app/ui/counted';
import { FactList } from '@/app/ui/FactList';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { PrintButtons } from '../PrintButtons';
import { recordDetailsSections } from '../slips/recordDetails';
import { recordFacts } from './recordDetails';

type Props = {
  /** Open while there is one. */
  record: object | null | undefined;
  title?: string;
  eyebrow?: string;
  onClose: () => void;
};

/** All that is known of any record, for kinds that have no dialog of their own. */
export function RecordDetailModal({
  record,
  title = 'Record details',
  eyebrow = 'Inventory record',
  onClose,
}: Props) {
  const { school } = useWorkspace().nimbraContext;
  // The component also renders while closed, so a missing record must give an empty list here,
  // just as the slip falls back to an empty object.
  const facts = record ? recordFacts(record) : [];
  return (
    <ModalDialog
      open={Boolean(record)}
      size="lg"
      eyebrow={eyebrow}
      title={title}
      onClose={onClose}
      footer={
        <PrintButtons
          slips={() => [{ title, subtitle: eyebrow, school, sections: recordDetailsSections(record ?? {}) }]}
        />
      }
    >
      <p className="eyebrow">{counted(facts.length, 'authorized detail field')} in this record</p>
      <FactList facts={facts} />
    </ModalDialog>
  );
}
