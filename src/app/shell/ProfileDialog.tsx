import { useEffect, useRef } from 'react';
import { useNavigate } from 'react-router';
import { isUnderWay, stillSaving, untilDone } from '@/app/http/underWay';
import { useLoad } from '@/app/http/useLoad';
import { loadVisibly } from '@/app/routes/lazyScreen';
import type { WorkModeResult } from '@/app/session/types';
import { useAuth } from '@/app/session/useAuth';
import { MessageModal } from '@/app/ui/MessageModal';
import { mayLeavePage } from '@/app/ui/unsavedPages';
import { useGameLevels } from './useGameLevels';
import { useSignOut } from './useSignOut';

const fetchDialog = () => import('@/home/MyProfileModal');
const quietStart = 4_000;

type Props = { userId: number; open: boolean; onClose: () => void };

/** Joins the profile dialog, which is fetched when it is first opened, to the session. */
export function ProfileDialog({ userId, open, onClose }: Props) {
  const { switchWorkMode } = useAuth();
  const { signOut, leaving, question } = useSignOut();
  const navigate = useNavigate();
  const levels = useGameLevels(userId);
  const activityPage = useRef(1);
  const isOpen = useRef(open);
  isOpen.current = open;
  const { data: dialog, error } = useLoad(() => loadVisibly(fetchDialog), [], { enabled: open });

  useEffect(() => {
    // The way to sign out must be on the device before the connection goes.
    const timer = setTimeout(() => fetchDialog().catch(() => undefined), quietStart);
    return () => clearTimeout(timer);
  }, []);

  async function switchMode(mode: string): Promise<WorkModeResult> {
    // What was pressed in the present function would be refused in the next one.
    await untilDone();
    if (isUnderWay()) return { ok: false, message: stillSaving };
    // Whoever has closed the dialog meanwhile works on in the present one.
    if (!isOpen.current) return { ok: false, message: '' };
    if (!(await mayLeavePage()))
      return { ok: false, message: 'Save what you have entered on this page first.' };
    const result = await switchWorkMode(mode);
    if (result.ok) {
      onClose();
      await navigate('/', { replace: true });
    }
    return result;
  }

  if (!open) return null;
  if (!dialog) return <MessageModal message={error} eyebrow="Account" onClose={onClose} />;
  return (
    <>
      <dialog.MyProfileModal
        open
        activityPage={activityPage}
        onClose={onClose}
        onNavigate={navigate}
        onSignOut={signOut}
        signingOut={leaving}
        onSwitchMode={switchMode}
        scrabbleProfile={levels.scrabble}
        chessProfile={levels.chess}
        generalsProfile={levels.generals}
      />
      {question}
    </>
  );
}
