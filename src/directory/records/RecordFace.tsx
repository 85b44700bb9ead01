/*
 * Draws the inside of a card: an empty second or third line gets a fallback text, and a second
 * pictogram is drawn where one is given.
 */
import { Pictogram } from '@/app/ui/Pictogram';
import type { RecordTexts } from './useRecordList';

type Props = { icons: { icon: string; subIcon: string }; texts: RecordTexts };

/** What stands on the card of a room or subject. */
export function RecordFace({ icons: { icon, subIcon }, texts }: Props) {
  // Read by position; the assignment shows where the reference is empty.
  const [name, reference, assignment, details] = texts;
  return (
    <>
      <span aria-hidden>
        <Pictogram>{icon}</Pictogram> {subIcon && <Pictogram>{subIcon}</Pictogram>}
      </span>
      <strong>{name}</strong>
      <small>{reference || assignment || 'Shared Nimbra record'}</small>
      <small>{details || <span data-print="hide">Open details</span>}</small>
    </>
  );
}
