import { Navigate, useLocation } from 'react-router';
import { useAuth } from './useAuth';

/** In place of a page that needs a signed-in user: the sign-in leads back to it, unless the user has just left. */
export function ToSignIn() {
  const { left } = useAuth();
  const { pathname, search, hash } = useLocation();
  return <Navigate to="/login" replace state={left ? null : { from: pathname + search + hash }} />;
}
