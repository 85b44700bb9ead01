/*
 * Puts a question between the first press and the resignation. The small button only opens the
 * dialog, and of the ways out of it just the red button calls onResign. While isPending is set,
 * neither Resign button can be pressed, so an open dialog can't send a second action.
 */
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';

type Props = { isPending: boolean; onResign: () => void };

/** Asks first: it stands among buttons that do no harm. */
export function ResignButton({ isPending, onResign }: Props) {
  const [isAsking, setAsking] = useState(false);
  return (
    <>
      <Button size="sm" disabled={isPending} onClick={() => setAsking(true)}>
        Resign
      </Button>
      <ModalDialog
        open={isAsking}
        size="sm"
        title="Resign this game?"
        onClose={() => setAsking(false)}
        footer={
          <>
            <Button onClick={() => setAsking(false)}>Keep playing</Button>
            <Button
              variant="danger-primary"
              disabled={isPending}
              onClick={() => {
                // The dialog doesn't close by itself: its open state is held here.
                setAsking(false);
                onResign();
              }}
            >
              Resign
            </Button>
          </>
        }
      >
        <p>Your opponent will win. This cannot be undone.</p>
      </ModalDialog>
    </>
  );
}
