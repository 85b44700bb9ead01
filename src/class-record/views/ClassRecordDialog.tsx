import type { ReactNode } from 'react';
import { ModalDialog } from '@/app/ui/ModalDialog';

type Props = {
  title: string;
  eyebrow?: ReactNode;
  /** Buttons that stay in sight while the content scrolls. */
  footer?: ReactNode;
  onClose: () => void;
  wide?: boolean;
  children: ReactNode;
};

/** What every dialog of the class record has. Escape only ends the typing of a score in it. */
export const classRecordFrame = { className: 'tavrel-dialog', closeLabel: 'Close', closesOnEscape: false };

export function ClassRecordDialog({ wide = false, ...props }: Props) {
  return (
    <ModalDialog
      {...classRecordFrame}
      {...props}
      open
      size={wide ? 'lg' : 'md'}
      className={wide ? 'tavrel-dialog tavrel-dialog-wide' : 'tavrel-dialog'}
    />
  );
}
