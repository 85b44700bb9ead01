import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { keepTrying } from '@/app/http/keepTrying';
import { isRefusal } from '@/app/http/retryable';
import { useSelfOpening } from '@/app/ui/whenQuiet';
import { usePolled } from '../table/usePolled';

export type Decision = 'accept' | 'decline';

type Options<Invitation> = {
  userId: number;
  list: (signal: AbortSignal) => Promise<Invitation[]>;
  /** Answers the game that an accepted invitation opens. */
  answer: (invitation: Invitation, decision: Decision) => Promise<number | null>;
  /** Its page. */
  path: string;
  describe: (failure: unknown) => string;
  onAnswered?: () => void;
};

/**
 * The invitation that the player is answering. As long as the server may have heard that without saying so, the player can
 * try again, though the server names it no more.
 */
type Tried<Invitation> = { invitation: Invitation; error: string; isUnsure: boolean };

const pause = 25_000;

/** The invitations to one game. Each is shown when the player has a free hand, and is answered once. */
export function useInvitations<Invitation extends { id: number }>(options: Options<Invitation>) {
  const { userId, list, answer, path, describe, onAnswered } = options;
  const navigate = useNavigate();
  const loaded = usePolled(list, [userId], { every: pause });
  // What was asked for before an answer may still name it.
  const [answered, setAnswered] = useState<ReadonlySet<number>>(new Set());
  const [tried, setTried] = useState<Tried<Invitation> | null>(null);
  /** Accepted without an answer, and closed without one: the player may still hold a seat. */
  const [seated, setSeated] = useState<Invitation | null>(null);
  const [busy, setBusy] = useState(false);
  const isAnswering = useRef(false);
  const pending = loaded.data?.filter(({ id }) => !answered.has(id)) ?? [];
  const isTried = tried !== null && (tried.isUnsure || pending.some(({ id }) => id === tried.invitation.id));
  const invitation = isTried ? tried.invitation : (pending[0] ?? null);
  const [open] = useSelfOpening(invitation !== null);

  const settle = ({ id }: Invitation) => {
    setAnswered((before) => new Set(before).add(id));
    setTried(null);
  };

  async function respond(decision: Decision): Promise<void> {
    if (!invitation || isAnswering.current) return;
    isAnswering.current = true;
    setBusy(true);
    setTried({ invitation, error: '', isUnsure: true });
    try {
      const game = await answer(invitation, decision);
      settle(invitation);
      onAnswered?.();
      if (decision === 'accept' && game) void navigate(`${path}?game=${game}`);
    } catch (failure) {
      setTried({ invitation, error: describe(failure), isUnsure: !isRefusal(failure) });
    } finally {
      isAnswering.current = false;
      setBusy(false);
    }
  }

  async function leave(left: Invitation, mayBeSeated: boolean): Promise<void> {
    try {
      await answer(left, 'decline');
      onAnswered?.();
    } catch (failure) {
      if (mayBeSeated && !isRefusal(failure)) return setSeated(left);
    }
    setSeated((was) => (was === left ? null : was));
  }
  const leaveAgain = useEffectEvent((left: Invitation) => void leave(left, true));
  useEffect(() => (seated ? keepTrying(() => leaveAgain(seated), pause) : undefined), [seated]);

  /** Nobody has asked for this dialog: it closes at once, and the server hears of it when it can. */
  function dismiss(): void {
    if (!invitation || isAnswering.current) return;
    settle(invitation);
    void leave(invitation, isTried && tried.isUnsure);
  }

  return {
    invitation: open ? invitation : null,
    busy,
    error: isTried ? tried.error : '',
    respond,
    dismiss,
  };
}
