import { useCallback, useContext } from 'react';
import { type To, useLocation, useNavigate } from 'react-router';
import { OpenRouter } from './openRouter';

/**
 * For a page that completes its own address, such as with the class it has chosen. The page stays until the file of the
 * next one has come; whoever has left for that one is not called back.
 */
export function useCorrectAddress() {
  const navigate = useNavigate();
  const router = useContext(OpenRouter);
  const { pathname } = useLocation();
  return useCallback(
    (address: To, state?: unknown) => {
      const hasLeft = router && router.state.location.pathname !== pathname;
      return hasLeft ? undefined : navigate(address, { replace: true, state });
    },
    [navigate, router, pathname],
  );
}
