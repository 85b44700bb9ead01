/*
 * Shows a page with advice and a retry button when a component below it fails to render. After a
 * failure it first asks whether a new start may help and, if so, reloads by itself. Otherwise, in
 * a browser, it looks for held work to choose the advice. The button and the automatic start share
 * one method, which keeps the page while entries are unsent.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { assetUrl } from '@/app/config/addresses';
import { isNativeShell } from '@/app/config/config';
import { claimNewStart, startAnew } from './newRelease';
import './fatal-error.css';

const advice = {
  shell:
    'Reopen the application. If the problem continues, update Android System WebView or contact your Nimbra administrator.',
  browser:
    'Reload the page. If the problem continues, clear this site’s cached data or contact your Nimbra administrator.',
  holdsWork:
    'Reload the page. If the problem continues, contact your Nimbra administrator. Do not clear this site’s data: it may hold entries that have not reached the school yet.',
  unsent:
    'Your last entries are on this page only. Keep it open, and try again when the school’s server can be reached.',
};

type State = { failed: boolean; reloading: boolean; detail: string; advice: keyof typeof advice };

/** Takes the place of everything when a component fails. */
export class StartupErrorBoundary extends Component<{ children: ReactNode }, State> {
  /**
   * A browser starts with the warning not to clear its data; the milder advice comes only after a
   * check has found nothing held.
   */
  state: State = {
    failed: false,
    reloading: false,
    detail: '',
    advice: isNativeShell ? 'shell' : 'holdsWork',
  };

  static getDerivedStateFromError(): Partial<State> {
    return { failed: true };
  }

  componentDidCatch(failure: unknown, { componentStack }: ErrorInfo): void {
    console.error('Nimbra School Records startup error', failure, componentStack);
    // An Error gives its message, or its name if that is empty; a thrown string gives itself, and
    // null gives '', which hides the line.
    const detail = (failure instanceof Error && failure.message) || String(failure ?? '');
    this.setState({ detail });
    if (claimNewStart(detail)) void this.reload();
    else if (!isNativeShell) void this.advise().catch(() => undefined);
  }

  async advise(): Promise<void> {
    // If this import or the check fails, the caller drops the error and the cautious advice stays.
    const { browserHoldsWork } = await import('@/app/offline/heldWork');
    if (!(await browserHoldsWork())) this.setState({ advice: 'browser' });
  }

  async reload(): Promise<void> {
    this.setState({ reloading: true });
    // False means that entries are still unsent, so the page is shown again with that advice.
    // After true, `reloading` stays set and nothing is drawn until the page goes.
    if (!(await startAnew())) this.setState({ reloading: false, advice: 'unsent' });
  }

  render(): ReactNode {
    const { failed, reloading, detail } = this.state;
    if (!failed) return this.props.children;
    if (reloading) return null;
    return (
      <main className="fatal-error" role="alert">
        <img src={assetUrl('tavrel-logo.png')} alt="Nimbra School Records" />
        <h1>Nimbra School Records could not start</h1>
        <p>{advice[this.state.advice]}</p>
        {detail && <small>{detail}</small>}
        <button type="button" onClick={() => void this.reload()}>
          Try again
        </button>
      </main>
    );
  }
}
