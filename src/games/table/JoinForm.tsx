import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { TextField } from '@/app/ui/TextField';
import './gameSetup.css';

type Props = {
  label: string;
  action: string;
  busy: boolean;
  onJoin: (code: string) => void;
};

/** For the code that a schoolmate has read out. */
export function JoinForm({ label, action, busy, onJoin }: Props) {
  const [code, setCode] = useState('');
  return (
    <form
      className="game-setup__join"
      onSubmit={(event) => {
        event.preventDefault();
        if (code && !busy) onJoin(code);
      }}
    >
      <TextField
        label={label}
        placeholder="ROOM CODE"
        autoComplete="off"
        value={code}
        // Copied from a message, it may bring blanks along.
        onChange={(text) => setCode(text.replace(/\s/g, '').toUpperCase().slice(0, 8))}
      />
      <Button type="submit" disabled={busy || !code}>
        {action}
      </Button>
    </form>
  );
}
