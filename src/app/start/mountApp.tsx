import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { BrowserRouter, HashRouter } from 'react-router';
import { isNativeShell } from '@/app/config/config';
import { AppRoutes } from '@/app/routes/AppRoutes';
import { AuthProvider } from '@/app/session/AuthProvider';
import { StartupErrorBoundary } from './StartupErrorBoundary';

const Router = isNativeShell ? HashRouter : BrowserRouter;

let mounted = false;

export function mountApp(): void {
  const root = document.getElementById('root');
  if (mounted || !root) return;
  mounted = true;
  createRoot(root).render(
    <StrictMode>
      <StartupErrorBoundary>
        <Router>
          <AuthProvider>
            <AppRoutes />
          </AuthProvider>
        </Router>
      </StartupErrorBoundary>
    </StrictMode>,
  );
}
