import { type ComponentType, lazy, Suspense } from 'react';
import { useRoutes } from 'react-router';
import { ScreenLoading } from './lazyScreen';
import { routeTable } from './routeTable';

/** Pages work without them: links then open their documents as the browser does. */
const Overlays = lazy<ComponentType>(() =>
  import('./Overlays').then(
    (file) => ({ default: file.Overlays }),
    () => ({ default: () => null }),
  ),
);

export function AppRoutes() {
  return (
    <>
      <Suspense>
        <Overlays />
      </Suspense>
      <Suspense fallback={<ScreenLoading />}>{useRoutes(routeTable)}</Suspense>
    </>
  );
}
