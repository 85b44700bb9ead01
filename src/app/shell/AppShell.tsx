import type { ReactNode } from 'react';
import { useLocation } from 'react-router';
import type { AuthUser } from '@/app/session/types';
import { useAuth } from '@/app/session/useAuth';
import { Button } from '@/app/ui/Button';
import { StatePanel } from '@/app/ui/StatePanel';
import { useLate } from '@/app/ui/useLate';
import { useSchoolContext } from './useSchoolContext';
import { useSignOut } from './useSignOut';
import { WorkspaceFrame } from './WorkspaceFrame';
import './knownExams';
import './AppShell.css';

type Props = {
  content?: ReactNode;
  /** For a page that needs no school records: it stands there alone when they can't be opened, or not soon. */
  withoutContext?: ReactNode;
};

/** The frame of every signed-in page: the routed one, or the `content` given. */
export function AppShell(props: Props) {
  const { user } = useAuth();
  // Another person starts with an empty shell: nothing on the screen may be left of the last one.
  return user && <SignedInShell key={user.id} user={user} {...props} />;
}

function SignedInShell({ user, content, withoutContext }: Props & { user: AuthUser }) {
  const { signOut, leaving, question } = useSignOut();
  const { context, outdated, error, reload, scopeSwitch } = useSchoolContext(user);
  const isLate = useLate(context === null, useLocation().pathname);
  if (withoutContext && (isLate || (error && !context))) return withoutContext;
  if (context) {
    const wait = <StatePanel type={error ? 'error' : 'loading'} message={error} onRetry={reload} />;
    return (
      <WorkspaceFrame
        user={user}
        context={context}
        scopeSwitch={scopeSwitch}
        content={outdated && !withoutContext ? wait : content}
      />
    );
  }
  if (!error) return <StatePanel title="Preparing your tavrel workspace" />;
  return (
    <main className="shell-error">
      <StatePanel type="error" message={error} onRetry={reload} />
      <Button variant="quiet" busy={leaving} onClick={signOut}>
        Sign out
      </Button>
      {question}
    </main>
  );
}
