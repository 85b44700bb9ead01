import { sendBeforeLeaving } from '@/app/saving/sendBeforeLeaving';
import { useAuth } from '@/app/session/useAuth';
import { type Leaving, useLeaving } from '@/app/session/useLeaving';
import { mayLeavePage } from '@/app/ui/unsavedPages';

/** Signs out from a page: asks for what is unsaved there, and gives the last changes a moment to leave. */
export function useSignOut(): Leaving {
  const { user } = useAuth();
  const { signOut, leaving, question } = useLeaving(async () => {
    if (user) await sendBeforeLeaving(user.id);
  });
  return {
    signOut: async () => {
      if (!leaving && (await mayLeavePage())) await signOut();
    },
    leaving,
    question,
  };
}
