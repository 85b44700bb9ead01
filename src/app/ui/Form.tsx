import type { ComponentProps } from 'react';
import type { Outcome } from '@/app/http/useOperation';
import { bringIntoView } from './bringIntoView';
import { Notice } from './Notice';
import { RefusedFields } from './refusedFields';
import { useRefusedFields } from './useRefusedFields';
import './FormDialog.css';

type Props = Omit<ComponentProps<'form'>, 'ref' | 'onChange' | 'onSubmit'> & {
  /** How its last write ended. What was refused stands beside its field, the rest below the form. */
  outcome: Outcome | null;
  onSubmit: (form: HTMLFormElement) => void;
};

/** A form within a page that writes by `useOperation`. One that saves a single record has `useSaveForm`. */
export function Form({ outcome, onSubmit, children, ...attributes }: Props) {
  const { form, left, rest } = useRefusedFields(outcome?.refused, outcome?.failed ? outcome.text : '');
  const text = outcome?.failed ? rest : outcome?.text;
  return (
    <form
      {...attributes}
      {...form}
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit(event.currentTarget);
      }}
    >
      <RefusedFields value={left}>{children}</RefusedFields>
      {text && (
        <div className="form-grid__wide" ref={bringIntoView}>
          <Notice tone={outcome?.failed ? 'danger' : 'success'}>{text}</Notice>
        </div>
      )}
    </form>
  );
}
