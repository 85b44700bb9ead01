/*
 * Tells the learner how the check of the school location stands, and offers to repeat it.
 */
import { MapPin, MapPinCheck, MapPinOff } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import type { SchoolLocationStatus } from './schoolLocation';

/**
 * Keyed by status, so a status that comes with a message needs an entry here.
 */
const looks = {
  checking: { tone: 'info', icon: MapPin },
  ready: { tone: 'success', icon: MapPinCheck },
  error: { tone: 'warning', icon: MapPinOff },
} as const;

type Props = { place: SchoolLocationStatus; onRetry: () => void };

export function LocationBanner({ place: { status, message, detail }, onRetry }: Props) {
  // Without a message there is nothing to show, and no look is needed for the status.
  if (!message) return null;
  // The retry button is gone once the location is ready, and disabled while a check is running.
  return (
    <Notice {...looks[status]} title={message}>
      {detail}{' '}
      {status !== 'ready' && (
        <Button size="sm" disabled={status === 'checking'} onClick={onRetry}>
          {status === 'checking' ? 'Checking…' : 'Retry location'}
        </Button>
      )}
    </Notice>
  );
}
