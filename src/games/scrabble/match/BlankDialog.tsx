/*
 * Lets the player choose the letter a blank tile stands for. The store's `blank` alone decides
 * whether the dialog is open: closing it sets null, and a chosen letter goes to
 * `chooseBlankLetter`.
 */
import { ModalDialog } from '@/app/ui/ModalDialog';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { chooseBlankLetter } from './draft';
import './BlankDialog.css';

const letters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];

export function BlankDialog() {
  const scrabble = useScrabble();
  // Compared with null rather than tested for truth, so a value of 0 would open the dialog too.
  const isOpen = useScrabbleState(({ blank }) => blank !== null);
  return (
    <ModalDialog
      open={isOpen}
      eyebrow="Blank tile"
      title="Choose a letter"
      onClose={() => scrabble.set({ blank: null })}
    >
      <p>This blank scores zero. Pick the letter it represents on the board.</p>
      <div className="blank-letters">
        {letters.map((letter) => (
          <button
            key={letter}
            type="button"
            aria-label={`Use blank as ${letter}`}
            onClick={() => chooseBlankLetter(scrabble, letter)}
          >
            {letter}
            <sub>0</sub>
          </button>
        ))}
      </div>
    </ModalDialog>
  );
}
