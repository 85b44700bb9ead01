/*
 * Suggests turning the phone until the hint is dismissed. The dismissal lives in this component's
 * state alone, so the hint is back when it mounts again.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { IconButton } from '@/app/ui/IconButton';
import './LandscapeHint.css';

/** For a phone that is held upright; the styles know when. */
export function LandscapeHint() {
  const [isDismissed, setDismissed] = useState(false);
  if (isDismissed) return null;
  return (
    <div className="landscape-hint" role="status" data-print="hide">
      <span>↻ Rotate your phone to landscape for a larger board and side-by-side controls.</span>
      <IconButton icon={X} label="Dismiss landscape suggestion" onClick={() => setDismissed(true)} />
    </div>
  );
}
