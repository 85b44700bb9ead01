/*
 * Shows one location with its custodians and items, and lets those with the right edit the
 * location or change and end assignments. It opens with the record from the list and loads the
 * full one by id. Forms and the ending of an assignment lead to the same step, which reloads this
 * record and tells the caller, because the list behind shows the same data. Of the editing forms
 * at most one is open, chosen by a single state value.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { counted, grouped } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { StatePanel } from '@/app/ui/StatePanel';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { useActions } from '../../useActions';
import {
  type CustodianAssignment,
  endCustodian,
  getLocation,
  type InventoryLocation,
  type InventoryOptions,
} from '../api';
import { InventoryVisual } from '../InventoryVisual';
import { RecordCard, RecordCards } from '../RecordCard';
import type { RecordOpeners } from '../records/openers';
import { CustodianCard } from './CustodianCard';
import { EditAssignmentForm } from './EditAssignmentForm';
import { EditLocationForm } from './EditLocationForm';
import { endQuestion } from './endQuestion';
import { spacedType } from './locationRules';
import './LocationDetailModal.css';

/**
 * Takes just the two openers it uses, so a caller need not supply the rest.
 */
type Props = Pick<RecordOpeners, 'openItem' | 'openPerson'> & {
  /** As the list has it, until the rest is here. */
  location: InventoryLocation;
  /**
   * Staff are offered in the assignment form, rooms in the location form.
   */
  options: Pick<InventoryOptions, 'staff' | 'rooms'>;
  onClose: () => void;
  onChanged: () => void;
};

/**
 * The constant assertion keeps type as the literal 'success' instead of a general string. Both
 * edit forms share this message.
 */
const updated = {
  type: 'success',
  title: 'Location accountability updated',
  text: 'The laboratory, custodian, and audit records were updated.',
} as const;

const failed = { title: 'Assignment update failed', fallback: 'The request could not be completed.' };

/** A place with its keepers and what stands in it. */
export function LocationDetailModal({ location: listed, options, openItem, openPerson, ...props }: Props) {
  // Either right allows editing the location itself, but the buttons on the custodian cards need
  // canManageInventory.
  const { canManageInventory, canManageAssignedInventory } = useWorkspace().access;
  // Keyed by the id alone: a fresh location object with the same id does not start a new load,
  // which is why changed() calls reload itself.
  const { data, error, loading, reload } = useLoad((signal) => getLocation(listed.id, signal), [listed.id], {
    fallback: 'Location details could not be loaded.',
  });
  // Holds the assignment being edited, the word 'location' for the location form, or null for
  // none. One value for both means the two forms can't be open together.
  const [edited, setEdited] = useState<CustodianAssignment | 'location' | null>(null);
  const { busy, perform, message, announce } = useActions();
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Nimbra Inventory' });
  // Until the details arrive the listed record supplies the title. The empty arrays are not
  // mistaken for an empty location, because the body shows the loading panel while data is
  // missing.
  const { location = listed, custodians = [], items = [] } = data ?? {};
  const stopEditing = () => setEdited(null);

  // Both are needed: reload renews this dialog, onChanged the page behind it. The reload is not
  // awaited.
  function changed() {
    void reload();
    props.onChanged();
  }
  // Runs after either form has saved. The form is closed first, which also drops the assignment
  // object it was opened with, now out of date.
  function saved() {
    stopEditing();
    announce(updated);
    changed();
  }
  async function end(assignment: CustodianAssignment) {
    // A refusal stops here, before any request is made.
    if (!(await confirmAction(endQuestion(assignment)))) return;
    const { id, user_name } = assignment;
    // The success text is built after endCustodian has resolved, so a rejected request does not
    // produce it; failed supplies the wording for that case.
    const isDone = await perform(failed, async () => {
      await endCustodian(id);
      const text = `${user_name}'s custodian assignment was closed without deleting its history.`;
      return { type: 'success', title: 'Assignment ended', text };
    });
    // Reloads only after success; otherwise the data on display is left alone.
    if (isDone) changed();
  }

  // The edit button waits for data, so the location form starts from the full record and not from
  // the listed one. An error replaces the body even if earlier details are held. The forms,
  // confirmation and message stand outside that choice, so a failed reload does not remove an open
  // form.
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Connected location & custodian record"
      title={location.name || 'Inventory location'}
      onClose={props.onClose}
      footer={
        data &&
        (canManageInventory || canManageAssignedInventory) && (
          <Button onClick={() => setEdited('location')}>Edit location</Button>
        )
      }
    >
      {!data || error ? (
        <StatePanel
          type={error ? 'error' : 'loading'}
          title={error ? undefined : 'Loading location accountability'}
          message={error}
          onRetry={reload}
          retrying={loading}
        />
      ) : (
        <div className="location-detail">
          <div className="location-detail__head">
            <InventoryVisual record={location} size="xl" />
            <div>
              <p className="eyebrow">{spacedType(location.room_type) || 'Location'}</p>
              <h3>{location.name}</h3>
              <p>
                {[location.building, location.floor].filter(Boolean).join(' · ') ||
                  location.description ||
                  'No room description has been added.'}
              </p>
            </div>
          </div>
          <Card eyebrow="Active accountability" title="Custodians">
            {custodians.length === 0 && (
              <StatePanel type="empty" compact title="No custodian has been assigned." />
            )}
            <RecordCards>
              {custodians.map((assignment) => (
                <CustodianCard
                  key={assignment.id}
                  assignment={assignment}
                  canManage={canManageInventory}
                  busy={busy}
                  onPerson={openPerson}
                  onEdit={() => setEdited(assignment)}
                  onEnd={() => end(assignment)}
                />
              ))}
            </RecordCards>
          </Card>
          <Card
            eyebrow="Connected inventory"
            title="Items and equipment"
            aside={counted(items.length, 'record')}
          >
            <RecordCards>
              {items.map((item) => (
                <RecordCard
                  key={item.id}
                  record={item}
                  title={item.name}
                  onOpen={() => openItem({ inventory_item_id: item.id, name: item.name })}
                >
                  <small>
                    {item.code || item.category_name || 'Inventory item'} · {grouped(item.available_qty)}/
                    {grouped(item.quantity)} available
                  </small>
                </RecordCard>
              ))}
            </RecordCards>
          </Card>
        </div>
      )}
      {edited === 'location' && (
        <EditLocationForm location={location} rooms={options.rooms} onClose={stopEditing} onSaved={saved} />
      )}
      {edited && edited !== 'location' && (
        <EditAssignmentForm assignment={edited} staff={options.staff} onClose={stopEditing} onSaved={saved} />
      )}
      {confirmationModal}
      {message}
    </ModalDialog>
  );
}
