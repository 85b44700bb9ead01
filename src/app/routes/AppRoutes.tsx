import { Suspense, useEffect } from 'react';
import { useMatch } from 'react-router';
import { ToSignIn } from '@/app/session/ToSignIn';
import { useAuth } from '@/app/session/useAuth';
import { LoginPage } from '@/app/sign-in/LoginPage';
import { lazyScreen, ScreenLoading } from './lazyScreen';
import { Overlays } from './Overlays';

const loadPages = () => import('./RoutedPages');
const RoutedPages = lazyScreen(() => loadPages().then((file) => file.RoutedPages));

async function prepareWorkspace(): Promise<void> {
  const { loadShell } = await loadPages();
  await loadShell();
}

/** Waits for no other page's files: those of the workspace are fetched while someone signs in. */
function SignIn() {
  useEffect(() => void prepareWorkspace().catch(() => undefined), []);
  return <LoginPage />;
}

function Page() {
  const { ready, authenticated } = useAuth();
  const isSignIn = useMatch('/login') !== null;
  const isStart = useMatch('/') !== null;
  if (isSignIn) return <SignIn />;
  // Known without the list of all pages, which is still on its way to a new device.
  if (isStart && ready && !authenticated) return <ToSignIn />;
  return <RoutedPages />;
}

export function AppRoutes() {
  return (
    <>
      <Overlays />
      <Suspense fallback={<ScreenLoading />}>
        <Page />
      </Suspense>
    </>
  );
}
