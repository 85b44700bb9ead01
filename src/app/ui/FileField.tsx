import type { ComponentProps } from 'react';
import { TextField } from './TextField';

type Props = Omit<ComponentProps<typeof TextField>, 'type' | 'value' | 'onChange' | 'onInput' | 'onClick'> & {
  onChoose: (file: File | null) => void;
};

/** A document from the device. */
export function FileField({ onChoose, ...field }: Props) {
  return (
    <TextField
      {...field}
      type="file"
      // Browsers say nothing of a file that is chosen again, as after it was mended. So each choice begins anew.
      onClick={({ currentTarget }) => {
        currentTarget.value = '';
        onChoose(null);
      }}
      onInput={({ currentTarget }) => onChoose(currentTarget.files?.[0] ?? null)}
    />
  );
}
