import { useState } from 'react';
import { Navigate } from 'react-router';
import { currentPage } from '@/app/config/addresses';
import { useAuth } from './useAuth';

/** In place of a page that needs a signed-in user: the sign-in leads back to it, unless the user has just left. */
export function ToSignIn() {
  const { left } = useAuth();
  // The router may still be at the page before, while the one that was pressed is loading.
  const [from] = useState(currentPage);
  return <Navigate to="/login" replace state={left ? null : { from }} />;
}
