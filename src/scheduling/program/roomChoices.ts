import type { Choice } from '@/app/ui/ChoiceField';
import type { ReferenceRoom } from '../programApi';

/** With the class's own room, which may have left the directory. */
export function roomChoices(rooms: readonly ReferenceRoom[], own: string): Choice[] {
  const choices = rooms.map(({ room_name, building }) => ({
    value: room_name,
    label: building ? `${room_name} · ${building}` : room_name,
  }));
  const isListed = !own || choices.some(({ value }) => value === own);
  return isListed ? choices : [{ value: own, label: own }, ...choices];
}
