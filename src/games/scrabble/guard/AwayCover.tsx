import { useFocusGuard } from './useFocusGuard';
import './AwayCover.css';

/** Hides the board from whoever else looks at the screen. */
export function AwayCover() {
  if (!useFocusGuard()) return null;
  return (
    <div className="away-cover" role="status">
      <strong>Game hidden while you are away</strong>
      <p>Returning will show your remaining screen switches.</p>
    </div>
  );
}
