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

const loadPages = () => import('./RoutedPages').then((file) => file.RoutedPages);
const RoutedPages = lazyScreen(loadPages);

/** Waits for no other page's file; the next page's are fetched while someone signs in. */
const LoginPage = lazyScreen(async () => {
  const file = await import('@/app/sign-in/LoginPage');
  setTimeout(() => void loadPages().catch(() => undefined));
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
