import type { FieldOf } from '@/app/ui/useSaveForm';
import type { AnecdotalOptions, AnecdotalRecordForm } from '../records';
import type { FormChoices, FormStart } from './recordForm';
import './FormPart.css';

/** What each part of the record form is given. */
export type FormPartProps = Pick<FormStart, 'edited'> & {
  options: AnecdotalOptions;
  field: FieldOf<AnecdotalRecordForm>;
  draft: AnecdotalRecordForm;
  change: (fields: Partial<AnecdotalRecordForm>) => void;
  choices: FormChoices;
  choose: (choices: Partial<FormChoices>) => void;
};

/** Opens a part of the form. */
export function FormPartHeader({ title, description }: { title: string; description: string }) {
  return (
    <header className="form-part">
      <h3>{title}</h3>
      <p>{description}</p>
    </header>
  );
}
