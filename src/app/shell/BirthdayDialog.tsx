/*
 * Greets the named person in a small modal with a cake and a set of decorative pieces. It keeps no
 * state: closing the modal and pressing the button both call `onClose`, and the caller takes the
 * dialog away.
 */
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Pictogram } from '@/app/ui/Pictogram';
import './BirthdayDialog.css';

/**
 * The numbers 0 to 27, built once for the module; each is a piece's key and its `--index`, by
 * which styles can tell the pieces apart.
 */
const confetti = Array.from({ length: 28 }, (_, index) => index);

export function BirthdayDialog({ name, onClose }: { name: string; onClose: () => void }) {
  return (
    <ModalDialog open title="A birthday wish from Nimbra" size="sm" onClose={onClose}>
      <div className="birthday" role="status">
        {confetti.map((index) => (
          <i key={index} style={{ '--index': index }} aria-hidden />
        ))}
        <span className="birthday__cake">
          <Pictogram>🎂</Pictogram>
        </span>
        <p className="eyebrow">Today is your special day</p>
        <h3>Happy Birthday, {name}!</h3>
        <p>May your day be filled with happiness, meaningful moments, and every success in the year ahead.</p>
        <Button variant="primary" onClick={onClose}>
          Thank you!
        </Button>
      </div>
    </ModalDialog>
  );
}
