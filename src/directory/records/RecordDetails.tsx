import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { FactList } from '@/app/ui/FactList';
import { ModalDialog } from '@/app/ui/ModalDialog';

type Props = {
  singular: string;
  name: string;
  facts?: [label: string, value: string][];
  /** Which parents' association belongs to it, as its page is asked. */
  parents?: string;
  /** Buttons before the one that leads there, and after it. */
  lead?: ReactNode;
  buttons?: ReactNode;
  /** For those who may. */
  onEdit?: () => void;
  onClose(): void;
  children?: ReactNode;
};

/** What is known of a record without a page of its own, and what is linked to it. */
export function RecordDetails({ singular, name, facts, parents, children, ...given }: Props) {
  const { access } = useWorkspace();
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow={`${singular} details`}
      title={name}
      onClose={given.onClose}
      footer={
        <>
          {given.lead}
          {parents && access.isStaff && (
            <Link className="button button--secondary button--md" to={`/pta?association=hrpta&${parents}`}>
              Manage HRPTA
            </Link>
          )}
          {given.buttons}
          {given.onEdit && <Button onClick={given.onEdit}>Edit {singular}</Button>}
          <Button onClick={() => window.print()}>Print / PDF</Button>
        </>
      }
    >
      {facts && <FactList className="record-facts" facts={facts} />}
      {children}
    </ModalDialog>
  );
}
