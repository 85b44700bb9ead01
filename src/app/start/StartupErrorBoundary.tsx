import { Component, type ErrorInfo, type ReactNode } from 'react';
import { assetUrl } from '@/app/config/addresses';
import { isNativeShell } from '@/app/config/config';
import { pageStorage } from '@/app/storage';
import { claimReload } from './staleBuild';
import './fatal-error.css';

type State = { failed: boolean; reloading: boolean; detail: string };

const advice = isNativeShell
  ? 'Reopen the application. If the problem continues, update Android System WebView or contact your Nimbra administrator.'
  : 'Reload the page. If the problem continues, clear this site’s cached data or contact your Nimbra administrator.';

/** Takes the place of everything when a component fails. */
export class StartupErrorBoundary extends Component<{ children: ReactNode }, State> {
  state: State = { failed: false, reloading: false, detail: '' };

  static getDerivedStateFromError(): Partial<State> {
    return { failed: true };
  }

  componentDidCatch(failure: unknown, { componentStack }: ErrorInfo): void {
    console.error('Nimbra School Records startup error', failure, componentStack);
    const detail = (failure instanceof Error && failure.message) || String(failure ?? '');
    const reloading = claimReload(detail, pageStorage('session'));
    this.setState({ reloading, detail });
    if (reloading) window.location.reload();
  }

  render(): ReactNode {
    const { failed, reloading, detail } = this.state;
    if (!failed) return this.props.children;
    if (reloading) return null;
    return (
      <main className="fatal-error" role="alert">
        <img src={assetUrl('tavrel-logo.png')} alt="Nimbra School Records" />
        <h1>Nimbra School Records could not start</h1>
        <p>{advice}</p>
        {detail && <small>{detail}</small>}
        <button type="button" onClick={() => window.location.reload()}>
          Try again
        </button>
      </main>
    );
  }
}
