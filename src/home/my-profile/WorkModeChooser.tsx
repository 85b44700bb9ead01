/*
 * Draws a button for each work mode and asks the parent to switch when one is pressed. Which mode
 * is active comes in as a prop, so the tick moves when the parent passes the new one, not at the
 * press. The component itself remembers the switch under way and the last error.
 */
import { Check } from 'lucide-react';
import { useState } from 'react';
import type { WorkModeResult } from '@/app/session/types';
import './WorkModeChooser.css';

type Props = {
  modes: { key: string; label: string; description?: string }[];
  active?: string | null;
  onSwitch: (mode: string) => Promise<WorkModeResult>;
};

/**
 * Active is tested first, so a mode that has become active while its switch is still under way
 * already reads "Active".
 */
function stateWord(active: boolean, switching: boolean): string {
  if (active) return 'Active';
  return switching ? 'Switching…' : 'Select';
}

/** Changes the function that the user performs, when the account has more than one. */
export function WorkModeChooser({ modes, active, onSwitch }: Props) {
  // The key of the mode being switched to, or empty when none is. While it is set all the buttons
  // are disabled, so two switches can't overlap.
  const [switchingTo, setSwitchingTo] = useState('');
  const [error, setError] = useState('');

  async function choose(key: string) {
    // The active mode's button stays pressable, but pressing it asks nothing of the server.
    if (key === active) return;
    setSwitchingTo(key);
    setError('');
    // A refusal is read from the result, as ok being false, and its message is shown if it has
    // one.
    const result = await onSwitch(key);
    setSwitchingTo('');
    if (!result.ok) setError(result.message || 'The selected work mode could not be activated.');
  }

  return (
    <section className="work-modes" aria-labelledby="work-modes-title">
      <p className="eyebrow">Active work mode</p>
      <h3 id="work-modes-title">Choose the function you are performing</h3>
      <p>
        Only the selected function's pages, scope, and actions are enabled. Your other assignments remain
        attached to this account.
      </p>
      {error && (
        <p className="work-modes__error" role="alert">
          {error}
        </p>
      )}
      <div className="work-modes__list">
        {modes.map(({ key, label, description }) => (
          <button
            key={key}
            type="button"
            aria-pressed={key === active}
            disabled={switchingTo !== ''}
            onClick={() => choose(key)}
          >
            <div>
              <strong>{label}</strong>
              {description && <small>{description}</small>}
            </div>
            <span>
              {key === active && <Check size={15} aria-hidden />}
              {stateWord(key === active, key === switchingTo)}
            </span>
          </button>
        ))}
      </div>
    </section>
  );
}
