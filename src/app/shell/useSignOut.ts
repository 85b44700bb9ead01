import { useNavigate } from 'react-router';
import { settleUnsavedWork } from '@/app/saving/unsavedWork';
import { useAuth } from '@/app/session/useAuth';

/** Ends the session. The next person to sign in here starts on their own first page, not on this one. */
export function useSignOut(): () => Promise<void> {
  const { logout } = useAuth();
  const navigate = useNavigate();
  return async () => {
    if (!(await settleUnsavedWork())) return;
    await logout();
    await navigate('/login', { replace: true });
  };
}
