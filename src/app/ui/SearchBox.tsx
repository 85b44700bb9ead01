import { Search } from 'lucide-react';
import { TextInput } from './TextInput';
import './SearchBox.css';

type Props = {
  label: string;
  /** What to type, where the label alone doesn't say it. */
  placeholder?: string;
  value: string;
  onChange: (text: string) => void;
};

/** Narrows what stands below it to what holds the text. */
export function SearchBox({ label, placeholder = label, value, onChange }: Props) {
  return (
    <search className="search-box">
      <Search size={16} aria-hidden />
      <TextInput
        type="search"
        aria-label={label}
        placeholder={placeholder}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        // There is nothing to send: Enter would submit the form around it.
        onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
      />
    </search>
  );
}
