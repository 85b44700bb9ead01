import { type ComponentProps, useId } from 'react';
import { Button } from './Button';
import { ModalDialog } from './ModalDialog';
import { Notice } from './Notice';
import { RefusedFields } from './refusedFields';
import { useRefusedFields } from './useRefusedFields';
import './FormDialog.css';

type Props = Omit<ComponentProps<typeof ModalDialog>, 'open'> & {
  /** What the button says that sends the form; without it there is nothing more to send. */
  submitLabel?: string;
  /** Sending the form discards something. */
  danger?: boolean;
  cancelLabel?: string;
  /** Shows on that button that the form is being sent. */
  busy?: boolean;
  /** Nothing can be sent at the moment. */
  disabled?: boolean;
  formClassName?: string;
  /** Why it could not be sent, in one line. What stands beside a field isn't said again. */
  problem?: string;
  /** What the server says of fields, by their names: for a form whose page writes it. */
  refused?: Readonly<Record<string, string>>;
  onSubmit: (form: HTMLFormElement) => void;
};

/**
 * A dialog to fill in. Its buttons stay in sight while the fields scroll; a `footer` stands before them. Cancel drops
 * what was typed, every other way out asks first.
 */
export function FormDialog({
  submitLabel,
  danger = false,
  cancelLabel = 'Cancel',
  busy,
  disabled,
  formClassName,
  problem,
  refused,
  onSubmit,
  footer,
  children,
  ...dialog
}: Props) {
  const formId = useId();
  const { form, left, rest } = useRefusedFields(refused, problem);
  return (
    <ModalDialog
      {...dialog}
      open
      footer={
        <>
          {rest && <Notice tone="danger">{rest}</Notice>}
          {footer}
          <Button disabled={dialog.dismissible === false} onClick={dialog.onClose}>
            {cancelLabel}
          </Button>
          {submitLabel && (
            <Button
              type="submit"
              form={formId}
              variant={danger ? 'danger-primary' : 'primary'}
              busy={busy}
              disabled={disabled}
            >
              {submitLabel}
            </Button>
          )}
        </>
      }
    >
      <form
        {...form}
        id={formId}
        className={formClassName}
        onSubmit={(event) => {
          event.preventDefault();
          // A form that opened this dialog isn't sent with it.
          event.stopPropagation();
          onSubmit(event.currentTarget);
        }}
      >
        <RefusedFields value={left}>{children}</RefusedFields>
      </form>
    </ModalDialog>
  );
}
