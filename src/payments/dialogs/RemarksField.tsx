/*
 * A two-row text area for remarks, labelled Notes unless the caller says otherwise.
 */
import { TextAreaField } from '@/app/ui/TextAreaField';

type Props = { label?: string; value: string; onChange: (value: string) => void };

export const RemarksField = ({ label = 'Notes', ...field }: Props) => (
  <TextAreaField label={label} name="remarks" rows={2} {...field} />
);
