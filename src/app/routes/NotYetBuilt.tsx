import type { ComponentType } from 'react';
import { Link, useOutletContext } from 'react-router';
import { useAuth } from '@/app/session/useAuth';
import { BrandMark } from '@/app/ui/BrandMark';
import { StatePanel } from '@/app/ui/StatePanel';
import './NotYetBuilt.css';

const message =
  'This page is still being built. It will open here as soon as it is ready. Your account and your records are fine.';

function NotYetBuilt({ name }: { name: string }) {
  const { authenticated } = useAuth();
  const insideShell = Boolean(useOutletContext());
  const panel = <StatePanel type="empty" title={name} message={message} compact={!insideShell} />;
  if (insideShell) return panel;
  return (
    <main className="public-notice">
      <BrandMark />
      {panel}
      <Link to={authenticated ? '/' : '/login'}>{authenticated ? 'Back to overview' : 'Go to sign-in'}</Link>
    </main>
  );
}

/** Stands in a route table for a screen to come; the `lazyScreen` of the same name takes its place. */
export function notYetBuilt<Props>(name: string): ComponentType<Props> {
  return () => <NotYetBuilt name={name} />;
}
