import { Search } from 'lucide-react';
import type { Ref } from 'react';
import { TextInput } from './TextInput';
import './SearchBox.css';

type Props = {
  ref?: Ref<HTMLInputElement>;
  label: string;
  /** What to type, where the label alone doesn't say it. */
  placeholder?: string;
  value: string;
  /** For the box that a dialog is opened for. */
  autoFocus?: boolean;
  onChange: (text: string) => void;
  /** The server searches, once the form around it is sent; otherwise there is nothing to send, and Enter does nothing. */
  submits?: boolean;
  maxLength?: number;
};

/** Narrows what stands below it to what holds the text. */
export function SearchBox({
  ref,
  label,
  placeholder = label,
  value,
  autoFocus,
  onChange,
  submits = false,
  maxLength,
}: Props) {
  return (
    <search className="search-box" data-print="hide">
      <Search size={16} aria-hidden />
      <TextInput
        ref={ref}
        type="search"
        aria-label={label}
        placeholder={placeholder}
        value={value}
        maxLength={maxLength}
        autoFocus={autoFocus}
        onChange={({ target }) => onChange(target.value)}
        onKeyDown={(event) => !submits && event.key === 'Enter' && event.preventDefault()}
      />
    </search>
  );
}
