import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { TextField } from '@/app/ui/TextField';
import './gameSetup.css';

type Props = {
  label: string;
  action: string;
  busy: boolean;
  /** Where every code has as many signs. */
  length?: number;
  onJoin: (code: string) => void;
};

/** For the code that a schoolmate has read out. */
export function JoinForm({ label, action, busy, length, onJoin }: Props) {
  const [typed, setTyped] = useState('');
  // Copied from a message, it may bring blanks along.
  const code = typed.replace(/\s/g, '').toUpperCase();
  const isWhole = code.length >= (length ?? 1) && code.length <= (length ?? 8);
  return (
    <form
      className="game-setup__join"
      onSubmit={(event) => {
        event.preventDefault();
        if (isWhole && !busy) onJoin(code);
      }}
    >
      <TextField
        className="game-setup__capitals"
        label={label}
        placeholder="ROOM CODE"
        autoComplete="off"
        value={typed}
        onChange={setTyped}
      />
      <Button type="submit" disabled={busy || !isWhole}>
        {action}
      </Button>
    </form>
  );
}
