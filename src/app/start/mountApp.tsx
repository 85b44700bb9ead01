/*
 * Builds the router and renders the application into the root element, once per page. A failure
 * inside a route is caught by the router first and thrown again, so that it reaches the boundary
 * around it.
 */
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { createBrowserRouter, createHashRouter, RouterProvider, useRouteError } from 'react-router';
import { isNativeShell } from '@/app/config/config';
import { AppRoutes } from '@/app/routes/AppRoutes';
import { OpenRouter } from '@/app/routes/openRouter';
import { AuthProvider } from '@/app/session/AuthProvider';
import { listenForBack } from '@/app/ui/closeOnBack';
import { StartupErrorBoundary } from './StartupErrorBoundary';

/**
 * A hash router keeps the route behind the #, so a reload in the shell requests the same document
 * whatever the route.
 */
const createRouter = isNativeShell ? createHashRouter : createBrowserRouter;

/** Hands a rendering failure on to the one boundary that shows it. */
function Rethrow(): never {
  throw useRouteError();
}

let mounted = false;

export function mountApp(): void {
  const root = document.getElementById('root');
  // Without a root element the flag stays false, and a later call can still mount.
  if (mounted || !root) return;
  mounted = true;
  listenForBack();
  const router = createRouter([
    {
      path: '*',
      errorElement: <Rethrow />,
      element: (
        <AuthProvider>
          <AppRoutes />
        </AuthProvider>
      ),
    },
  ]);
  createRoot(root).render(
    <StrictMode>
      <StartupErrorBoundary>
        <OpenRouter value={router}>
          <RouterProvider router={router} />
        </OpenRouter>
      </StartupErrorBoundary>
    </StrictMode>,
  );
}
