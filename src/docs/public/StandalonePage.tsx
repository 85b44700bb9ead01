/*
 * Wraps an information page in its own header, navigation and footer for reading outside the
 * workspace. The signed-in user, if there is one, changes where the main button leads and how the
 * links are worded. The current address drives the rest: path and query go to the focus hook, and
 * the path alone sets the document title.
 */
import { type ReactNode, useEffect } from 'react';
import { Link, NavLink, useLocation } from 'react-router';
import { useAuth } from '@/app/session/useAuth';
import { PrintButton } from '@/app/shell/PrintButton';
import { documentTitle } from '@/app/shell/pageTitles';
import { useFocusOnNewPage } from '@/app/shell/useFocusOnNewPage';
import { BrandMark } from '@/app/ui/BrandMark';
import './StandalonePage.css';

const pages = [
  ['/documentation', 'Docs'],
  ['/legal', 'Legal'],
  ['/privacy', 'Privacy'],
  ['/about', 'About'],
] as const;

/** Around an information page that is read without the workspace. */
export function StandalonePage({ children }: { children: ReactNode }) {
  const { user } = useAuth();
  const { pathname, search } = useLocation();
  // The ref goes on the main element, whose tabIndex of -1 lets script focus it without adding a
  // Tab stop.
  const main = useFocusOnNewPage(pathname, search);

  // Runs again only when the path changes, so a new query string leaves the title alone.
  useEffect(() => {
    document.title = documentTitle(pathname);
  }, [pathname]);

  return (
    <div className="standalone-page">
      <header className="standalone-page__header" data-print="hide">
        <Link to="/" className="standalone-page__brand">
          <BrandMark compact />
        </Link>
        <nav aria-label="Information pages">
          {pages.map(([path, label]) => (
            <NavLink key={path} to={path} end>
              {label}
            </NavLink>
          ))}
        </nav>
        <PrintButton />
        <Link to={user ? '/' : '/login'} className="button button--primary">
          {user ? 'Back to workspace' : 'Sign in'}
        </Link>
      </header>
      <main tabIndex={-1} ref={main}>
        {children}
      </main>
      <footer className="standalone-page__footer" data-print="hide">
        <Link to="/">{user ? 'Return to workspace' : 'Return to Nimbra School Records'}</Link>
        <p>Privacy-aware, role-scoped school records</p>
      </footer>
    </div>
  );
}
