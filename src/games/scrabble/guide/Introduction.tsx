/*
 * Decides whether a player still needs the welcome dialog, and shows it. The hook reads the stored
 * welcome record on mount and again on each guide request event, then gives its open flag and the
 * setter to the caller. Both footer buttons of the dialog run the same steps: close, move the game
 * to a section, and record that the guide was seen.
 */
import { useEffect, useState } from 'react';
import { listen } from '@/app/events';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { readScrabble, writeScrabble } from '../api';
import { ScrabbleGuideSample } from '../info/ScrabbleGuideSample';
import { useScrabble } from '../ScrabbleContext';
import type { ScrabbleSection } from '../state';

/** Whether the player has still to be shown how the game goes. */
export function useIntroduction(): [isOpen: boolean, setIsOpen: (open: boolean) => void] {
  const [isOpen, setIsOpen] = useState(false);
  useEffect(() => {
    // Set on unmount, so that an answer which arrives late no longer touches the state.
    let isGone = false;
    const ask = async () => {
      // A failed read becomes null, which the check below takes as nothing to show.
      const welcome = await readScrabble<{ decision?: boolean; guide_seen?: boolean }>('welcome').catch(
        () => null,
      );
      // guide_seen must be exactly false: a record without that field leaves the dialog closed, as
      // does one without a decision. Asking can only open the dialog; closing it is up to the
      // caller through the setter.
      if (!isGone && welcome?.decision && welcome.guide_seen === false) setIsOpen(true);
    };
    void ask();
    const stop = listen('nimbra:scrabble-guide-requested', () => void ask());
    return () => {
      isGone = true;
      stop();
    };
  }, []);
  return [isOpen, setIsOpen];
}

export function Introduction({ onClose }: { onClose: () => void }) {
  const scrabble = useScrabble();
  const finish = (section: ScrabbleSection) => {
    onClose();
    scrabble.set({ section });
    // By now the dialog is closed and the section is changed, so a failed write is dropped and
    // doesn't hold the player up.
    writeScrabble('guide-seen').catch(() => undefined);
  };
  return (
    <ModalDialog
      open
      dismissible={false}
      eyebrow="Welcome to Tavrel Scrabble"
      title="Learn the board before your first game"
      onClose={onClose}
      footer={
        <>
          <Button onClick={() => finish('guide')}>Open full rules</Button>
          <Button variant="primary" onClick={() => finish('play')}>
            I’m ready to play
          </Button>
        </>
      }
    >
      <p>
        Build connected words from your seven tiles. The first word must cross the center star, and every word
        made by a play must be valid.
      </p>
      <ScrabbleGuideSample />
      <p>
        <strong>Stay on the game screen.</strong> You may switch tabs or apps three times. The fourth switch
        forfeits an active match.
      </p>
      <p>
        <strong>Earn school XP.</strong> Finish online games: each point that your own words score counts.
        Resigning earns no XP.
      </p>
    </ModalDialog>
  );
}
