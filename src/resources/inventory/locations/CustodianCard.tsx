/*
 * Shows one custodian assignment as a card, with its type, person, starting date and whether it
 * still runs. It keeps no state: pressing a button just calls the handler, and the caller opens
 * the form or asks before ending.
 */
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { formatMediumDate } from '../formats';
import { PersonLink } from '../PersonLink';
import type { CustodianAssignment, InventoryPerson } from '../records';

type Props = {
  assignment: CustodianAssignment;
  /** Only who may change it. */
  canManage: boolean;
  /**
   * Marks the End button alone as busy; Edit does not react to it.
   */
  busy: boolean;
  onPerson: (person: InventoryPerson) => void;
  onEdit: () => void;
  onEnd: () => void;
};

/** Who keeps a location, or has kept it. */
export function CustodianCard({ assignment, canManage, busy, onPerson, onEdit, onEnd }: Props) {
  // The buttons need both is_active and canManage, so an ended assignment is read-only even for
  // those with the right to manage.
  const { user_id, user_name, assignment_type, assigned_date, is_active } = assignment;
  return (
    <Card
      eyebrow={assignment_type}
      title={<PersonLink name={user_name} person={{ type: 'user', id: user_id }} onOpen={onPerson} />}
      actions={
        is_active &&
        canManage && (
          <>
            <Button size="sm" onClick={onEdit}>
              Edit
            </Button>
            <Button size="sm" busy={busy} onClick={onEnd}>
              End
            </Button>
          </>
        )
      }
    >
      <p>
        {assigned_date ? formatMediumDate(assigned_date) : 'No date'} · {is_active ? 'Active' : 'Ended'}
      </p>
    </Card>
  );
}
