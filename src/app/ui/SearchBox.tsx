import { Search } from 'lucide-react';
import { TextInput } from './TextInput';
import './SearchBox.css';

type Props = { label: string; value: string; onChange: (text: string) => void };

/** Narrows what stands below it to what holds the text. */
export function SearchBox({ label, value, onChange }: Props) {
  return (
    <search className="search-box">
      <Search size={16} aria-hidden />
      <TextInput
        type="search"
        aria-label={label}
        placeholder={label}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
    </search>
  );
}
