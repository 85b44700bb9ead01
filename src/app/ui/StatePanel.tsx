import { CircleAlert, Inbox, Lock, type LucideIcon, RefreshCw } from 'lucide-react';
import { type ReactNode, useContext, useEffect } from 'react';
import { AuthContext } from '@/app/session/useAuth';
import { Button } from './Button';
import { Spinner } from './Spinner';
import './StatePanel.css';

type PanelKind = 'loading' | 'error' | 'empty' | 'forbidden';

type Preset = { icon: LucideIcon; title: string };

const errorPreset: Preset = { icon: CircleAlert, title: 'Something went wrong' };

const statePanelPresets: Partial<Record<PanelKind, Preset>> = {
  error: errorPreset,
  empty: { icon: Inbox, title: 'No records in this view' },
  forbidden: { icon: Lock, title: 'This view is not available to your account' },
};

type Props = {
  type?: PanelKind;
  title?: string;
  message?: string;
  /** Also done as soon as the connection is back. */
  onRetry?: () => void;
  /** For a retry that does more than load what the panel stands for. */
  onlyWhenPressed?: boolean;
  /** The retry is under way. */
  retrying?: boolean;
  compact?: boolean;
  /** The panel is all that the page has: its title is the page's heading. */
  wholePage?: boolean;
  /** The way on from here, if the panel has one of its own. */
  children?: ReactNode;
};

/** What a view shows while it has nothing else to show. */
export function StatePanel({
  type = 'loading',
  title,
  message,
  onRetry,
  onlyWhenPressed = false,
  retrying,
  compact = false,
  wholePage = false,
  children,
}: Props) {
  useEffect(() => {
    if (type !== 'error' || !onRetry || onlyWhenPressed) return;
    const retry = () => onRetry();
    window.addEventListener('online', retry);
    return () => window.removeEventListener('online', retry);
  }, [type, onRetry, onlyWhenPressed]);
  const functions = useContext(AuthContext)?.user?.work_modes ?? [];
  const className = `state-panel state-panel--${type} ${compact ? 'state-panel--compact' : ''}`.trim();
  if (type === 'loading') {
    return (
      <div className={className} role="status" aria-live="polite">
        <Spinner size={30} />
        <p className="state-panel__title">{title || 'Loading Nimbra records'}</p>
        <p className="state-panel__message">
          {message || 'Please wait while the latest information is retrieved.'}
        </p>
      </div>
    );
  }
  const preset = statePanelPresets[type] ?? errorPreset;
  const Icon = preset.icon;
  const Title = wholePage ? 'h1' : 'p';
  return (
    <div className={className} role={type === 'error' ? 'alert' : 'status'}>
      <span className="state-panel__icon">
        <Icon size={24} aria-hidden />
      </span>
      <Title className="state-panel__title">{title || preset.title}</Title>
      {message && <p className="state-panel__message">{message}</p>}
      {type === 'forbidden' && wholePage && !children && functions.length > 1 && (
        <p className="state-panel__message">
          Another of your functions may open this page. To switch, press your picture or initials at the top
          right.
        </p>
      )}
      {onRetry && (
        <Button icon={RefreshCw} busy={retrying} onClick={() => onRetry()}>
          Try again
        </Button>
      )}
      {children}
    </div>
  );
}
