/*
 * Fetches the dialog's code only once there is a birthday to greet, and renders nothing until both
 * are there; closing the dialog calls `dismiss`.
 */
import { useLoad } from '@/app/http/useLoad';
import type { AuthUser } from '@/app/session/types';
import { useBirthdayGreeting } from './useBirthdayGreeting';

const fetchDialog = () => import('./BirthdayDialog');

export function BirthdayGreeting({ user }: { user: AuthUser }) {
  const { birthday, dismiss } = useBirthdayGreeting(user);
  const { data: dialog } = useLoad(fetchDialog, [], { enabled: birthday !== null });
  return birthday && dialog && <dialog.BirthdayDialog name={birthday.name} onClose={dismiss} />;
}
