import { type ComponentType, lazy, Suspense } from 'react';
import { useMatch } from 'react-router';
import { lazyScreen, ScreenLoading } from './lazyScreen';

/** Pages work without them: links then open their documents as the browser does. */
const Overlays = lazy<ComponentType>(() =>
  import('./Overlays').then(
    (file) => ({ default: file.Overlays }),
    () => ({ default: () => null }),
  ),
);

const loadPages = () => import('./RoutedPages');
const RoutedPages = lazyScreen(() => loadPages().then((file) => file.RoutedPages));

async function prepareWorkspace(): Promise<void> {
  const { loadShell } = await loadPages();
  await loadShell();
}

/** Waits for no other page's files: those of the workspace are fetched while someone signs in. */
const LoginPage = lazyScreen(async () => {
  const file = await import('@/app/sign-in/LoginPage');
  setTimeout(() => void prepareWorkspace().catch(() => undefined));
  return file.LoginPage;
});

export function AppRoutes() {
  const isSignIn = useMatch('/login') !== null;
  return (
    <>
      <Suspense>
        <Overlays />
      </Suspense>
      <Suspense fallback={<ScreenLoading />}>{isSignIn ? <LoginPage /> : <RoutedPages />}</Suspense>
    </>
  );
}
