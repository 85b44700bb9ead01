import { NameButton } from '@/app/ui/NameButton';
import type { InventoryPerson } from './records';

type Props = {
  name: string | null | undefined;
  /** None: nobody is known behind the name. */
  person: InventoryPerson | null;
  onOpen: (person: InventoryPerson) => void;
};

/** A name in a list that opens what the person has borrowed and keeps. */
export function PersonLink({ name, person, onOpen }: Props) {
  if (!name) return '—';
  if (!person) return name;
  return (
    <NameButton onClick={() => onOpen(person)}>
      <strong>{name}</strong>
    </NameButton>
  );
}
