import type { ComponentProps } from 'react';
import { FormDialog } from '@/app/ui/FormDialog';
import { classRecordFrame } from '../../views/ClassRecordDialog';
import type { ClassRecordPageState } from '../useClassRecord';

type Props = Omit<ComponentProps<typeof FormDialog>, 'onClose'> & {
  page: ClassRecordPageState;
  /** The user closes it without saving. */
  onLetGo?: () => void;
};

/** A dialog whose form the page writes; it says why that, or a check of its own, has failed. */
export function RecordForm({ page, disabled, onLetGo, ...form }: Props) {
  return (
    <FormDialog
      {...classRecordFrame}
      {...form}
      disabled={page.busy || disabled}
      problem={page.message?.text}
      refused={page.message?.refused}
      onClose={() => {
        onLetGo?.();
        page.closeDialog();
      }}
    />
  );
}
