/*
 * Hands the session to components through a React context, whose null default makes `useAuth`
 * throw outside a provider.
 */
import { createContext, useContext } from 'react';
import type { AuthSession } from './types';

export const AuthContext = createContext<AuthSession | null>(null);

export function useAuth(): AuthSession {
  const session = useContext(AuthContext);
  if (!session) throw new Error('useAuth needs the session provider around it.');
  return session;
}
