/*
 * Shows one location as a card with its type, place, item count and custodians. It holds no state
 * and hands both opening the location and opening its custodian to the caller.
 */
import { counted } from '@/app/ui/counted';
import { PersonLink } from '../PersonLink';
import { RecordCard } from '../RecordCard';
import type { InventoryLocation, InventoryPerson } from '../records';
import { placeText, spacedType } from './locationRules';

type Props = {
  location: InventoryLocation;
  onOpen: () => void;
  onPerson: (person: InventoryPerson) => void;
};

export function LocationCard({ location, onOpen, onPerson }: Props) {
  // A custodian known by name but without an id still gets shown; the link then receives null for
  // its person.
  const { custodian_name, custodian_user_id: id, active_custodian_names, item_count } = location;
  // The line with all active custodians appears only when it differs from the primary one: 'Ana'
  // beside 'Ana' is not repeated, 'Ana, Ben' is added. A missing item count reads as zero.
  return (
    <RecordCard
      record={location}
      size="lg"
      eyebrow={spacedType(location.room_type) || 'Location'}
      title={location.name || location.code || 'Unnamed location'}
      onOpen={onOpen}
      actions={
        custodian_name ? (
          <>
            Custodian:{' '}
            <PersonLink name={custodian_name} person={id ? { type: 'user', id } : null} onOpen={onPerson} />
          </>
        ) : (
          'No primary custodian assigned'
        )
      }
    >
      <small>{placeText(location) || 'Room information unavailable'}</small>
      <small>{counted(item_count ?? 0, 'active item')} assigned</small>
      {active_custodian_names !== custodian_name && <small>{active_custodian_names}</small>}
    </RecordCard>
  );
}
