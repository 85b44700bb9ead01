/*
 * Shows the staff choices of the school, one catalogue per tab, and lets the user add an item or
 * remove a custom one. A single load fetches the catalogues together, so a change of tab sends no
 * request. Adding and removing both go through `write`, which puts the full set of catalogues they
 * end with in place of the loaded one. They share one operation: while it is busy, the Add and
 * Remove buttons are disabled and the dialog can't be dismissed.
 */
import { Trash2 } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { TextInput } from '@/app/ui/TextInput';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { addStaffCatalogItem, getStaffCatalogs, removeStaffCatalogItem } from '../api';
import type { StaffCatalogs, StaffCatalogType } from '../governanceRecords';
import './StaffCatalogsDialog.css';

/**
 * Each key serves three ends: it names the tab, picks the list out of the loaded catalogues and
 * goes to the server as the type of a new item. A key must therefore be a property of
 * `StaffCatalogs` as well.
 */
const staffCatalogTypes: { key: StaffCatalogType; label: string; hint: string }[] = [
  { key: 'positions', label: 'Positions', hint: 'Plantilla and working-position choices.' },
  {
    key: 'coordinatorships',
    label: 'Coordinatorship',
    hint: 'Grade-level or program coordinator choices.',
  },
  {
    key: 'subject_areas',
    label: 'Subject Area / Department',
    hint: 'Certificate subject-department choices.',
  },
  {
    key: 'committees',
    label: 'Committee',
    hint: 'Committee choices; teacher assignments select Chairman, Vice Chair, or Member.',
  },
];

/** The school's own choices for positions and assignments, beside the standard ones. */
export function StaffCatalogsDialog({ onClose }: { onClose: () => void }) {
  const catalogs = useLoad(getStaffCatalogs, [], { fallback: 'Staff catalogs could not be loaded.' });
  const [type, setType] = useState<StaffCatalogType>('positions');
  const [name, setName] = useState('');
  const { busy, outcome, run } = useOperation();
  const { confirmAction, confirmationModal } = useConfirmDialog();
  const tab = staffCatalogTypes.find(({ key }) => key === type);

  // `setData` is reached only once `send` has resolved, so a refused request leaves the list on
  // screen as it was. The result of `run` goes back to the caller, and `add` reads it as success
  // or failure.
  const write = (key: string, send: () => Promise<StaffCatalogs>, fallback: string) =>
    run(key, async () => catalogs.setData(await send()), fallback);

  async function add(event: FormEvent) {
    event.preventDefault();
    const text = name.trim();
    // A name of spaces alone trims to nothing and sends no request.
    if (!text) return;
    const send = () => addStaffCatalogItem(type, text);
    // The field is emptied only after a success; when saving fails, the typed name stays for
    // another try.
    if (await write('add', send, 'Catalog item could not be saved.')) setName('');
  }

  async function remove(id: number, item: string) {
    const text = `Remove “${item}” from the choices of the school?`;
    // Nothing is sent unless the user confirms. The question appears through `confirmationModal`,
    // which has to stay in the rendered tree for that.
    if (!(await confirmAction({ text, confirmLabel: 'Remove', danger: true }))) return;
    // `write` needs whole catalogues, so the removal is followed by a fresh read. The read must
    // wait for the removal, or it could still bring the removed item.
    const send = async () => {
      await removeStaffCatalogItem(id);
      return getStaffCatalogs();
    };
    await write(`remove ${id}`, send, 'Catalog item could not be removed.');
  }

  // The failure of a write goes before that of the load, as there is room for one notice. A
  // success shows none: the changed list tells it.
  const failure = outcome?.failed ? outcome.text : catalogs.error;
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Teachers · Manage"
      title="Staff catalogs"
      dismissible={!busy}
      onClose={onClose}
      footer={<CloseButton>Close</CloseButton>}
    >
      <Tabs
        label="Staff catalog tabs"
        items={staffCatalogTypes}
        value={type}
        onChange={(key) => {
          setType(key);
          // `add` sends the type of the open tab, so a name typed under Positions would otherwise
          // land in Committee after a switch.
          setName('');
        }}
      />
      <p>{tab?.hint}</p>
      {failure && <Notice tone="danger">{failure}</Notice>}
      {catalogs.loading ? (
        <StatePanel compact title="Loading staff catalogs" />
      ) : (
        <>
          <form className="staff-catalog__new" onSubmit={(event) => void add(event)}>
            <TextInput
              aria-label={`Add ${tab?.label.toLowerCase()}`}
              placeholder={`Add ${tab?.label.toLowerCase()}`}
              maxLength={150}
              value={name}
              onChange={({ target }) => setName(target.value)}
            />
            <Button type="submit" variant="primary" disabled={busy !== null || !name.trim()}>
              Add
            </Button>
          </form>
          <ul className="staff-catalog">
            {catalogs.data?.[type].map(({ id, name: item, custom }) => (
              <li key={id}>
                <span>{item}</span>
                {custom ? (
                  <IconButton
                    icon={Trash2}
                    label={`Remove ${item}`}
                    title="Remove custom item"
                    disabled={busy !== null}
                    onClick={() => void remove(id, item)}
                  />
                ) : (
                  <small>Standard</small>
                )}
              </li>
            ))}
          </ul>
        </>
      )}
      <p>
        <small>
          Standard choices remain available for historical consistency. Items added here are available across
          the Teacher editor, governance assignments, school organization, and certificates.
        </small>
      </p>
      {confirmationModal}
    </ModalDialog>
  );
}
