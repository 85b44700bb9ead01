/*
 * Makes placeholder screens for pages that have no screen yet. Inside the workspace, the
 * placeholder offers links to working pages that the account may open; without a workspace context
 * it becomes a standalone notice, whose one link depends on whether someone is signed in.
 */
import type { ComponentType } from 'react';
import { Link, useOutletContext } from 'react-router';
import type { AccessFlags } from '@/app/access/types';
import { useAuth } from '@/app/session/useAuth';
import type { WorkspaceContext } from '@/app/shell/workspace';
import { BrandMark } from '@/app/ui/BrandMark';
import { StatePanel } from '@/app/ui/StatePanel';
import './NotYetBuilt.css';

const message =
  'This page is still being built. It will open here as soon as it is ready. Your account and your records are fine.';

/** Where the day's work can be done meanwhile. */
const readyPages: [path: string, label: string, open?: keyof AccessFlags][] = [
  ['/class-record', 'Tavrel Record', 'canViewTavrelRecord'],
  ['/class-program', 'Class & Teacher Program'],
  ['/attendance', 'Daily Attendance'],
  ['/attendance/calendar', 'School Calendar'],
];

/**
 * The outlet context decides between the two forms. An entry of the list without a flag is offered
 * to everyone, so an account lacking canViewTavrelRecord still gets the other three links.
 */
function NotYetBuilt({ name }: { name: string }) {
  const { authenticated } = useAuth();
  const workspace = useOutletContext<WorkspaceContext | undefined>();
  if (workspace) {
    return (
      <StatePanel type="empty" title={name} message={message} wholePage>
        <nav className="ready-pages" aria-label="Ready to use">
          <p>Ready to use:</p>
          {readyPages
            .filter(([, , open]) => !open || workspace.access[open])
            .map(([path, label]) => (
              <Link key={path} to={path} className="button button--secondary">
                {label}
              </Link>
            ))}
        </nav>
      </StatePanel>
    );
  }
  return (
    <main className="public-notice">
      <BrandMark />
      <StatePanel type="empty" title={name} message={message} compact wholePage />
      <Link to={authenticated ? '/' : '/login'}>{authenticated ? 'Back to overview' : 'Go to sign-in'}</Link>
    </main>
  );
}

/** Stands in a route table for a screen to come; the `lazyScreen` of the same name takes its place. */
export function notYetBuilt<Props>(name: string): ComponentType<Props> {
  // Each call makes a new component type, so call it once for a route and not during a render:
  // React would remount the screen each time.
  return () => <NotYetBuilt name={name} />;
}
