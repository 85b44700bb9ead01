import { type ComponentProps, type ReactNode, useState } from 'react';
import { describeRequestError } from '@/app/http/reply';
import { useOperation } from '@/app/http/useOperation';
import type { FormDialog } from '@/app/ui/FormDialog';
import { type Message, MessageModal } from '@/app/ui/MessageModal';

export type Actions = {
  busy: boolean;
  /**
   * Does one thing at a time, and shows the message that it answers or why it failed. True when it succeeded and the page
   * is still there.
   */
  perform: (
    failed: { title: string; fallback: string },
    action: () => Promise<Message | undefined>,
  ) => Promise<boolean>;
  /** For the dialog whose form does it. */
  form: Pick<ComponentProps<typeof FormDialog>, 'dismissible' | 'refused'> & { busy: boolean };
  /** To render once, after the page's dialogs: it stands above them. */
  message: ReactNode;
  announce: (message: Message) => void;
};

/** What the buttons of a desk do, and how they tell its outcome. */
export function useActions(onRefused?: () => unknown): Actions {
  const { busy, outcome, run } = useOperation(onRefused);
  const [shown, setShown] = useState<Message | null>(null);
  return {
    busy: busy !== null,
    form: { busy: busy !== null, dismissible: busy === null, refused: outcome?.refused },
    perform: ({ title, fallback }, action) =>
      run(title, async () => {
        try {
          const outcome = await action();
          if (outcome) setShown(outcome);
        } catch (failure) {
          setShown({ type: 'error', title, text: describeRequestError(failure, fallback) });
          throw failure;
        }
      }),
    message: <MessageModal message={shown} onClose={() => setShown(null)} />,
    announce: setShown,
  };
}
