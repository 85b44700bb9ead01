/*
 * Two browser tests drive a small form built on `useSaveForm` against a test server and check what
 * its fields show after a reply. The first holds each answer back, so that typing can go on while
 * a save is under way. The second has the server refuse with a 409 that names a conflicting field.
 * Both read the outcome from the field values and from the line that puts `unsaved` into words.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { digestOf } from '@/app/http/formerValues';
import { recordsAt } from '@/app/http/recordsAt';
import { startTestServer } from '@/app/http/testServer';
import { TextField } from './TextField';
import { useSaveForm } from './useSaveForm';

const room = { id: 4, room_name: 'Lab', building: 'A', notes: '' };
const { save } = recordsAt<typeof room>('/rooms');

/** Stays open after saving, and can be typed into meanwhile. */
function RoomForm() {
  const form = useSaveForm({
    keepAs: null,
    record: room,
    save,
    // By now `submit` has made the sent draft the `kept` one, so `takeStored` leaves alone only
    // what was typed since the press, here the notes.
    onSaved: (stored) => form.takeStored(stored as typeof room),
  });
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        void form.submit(event.currentTarget);
      }}
    >
      <TextField label="Room" {...form.field('room_name')} />
      <TextField label="Building" {...form.field('building')} />
      <TextField label="Notes" {...form.field('notes')} />
      <button type="submit">{form.busy ? 'Saving…' : 'Save'}</button>
      <p>{form.unsaved ? 'Not saved' : 'All saved'}</p>
    </form>
  );
}

test('a form that stays open shows what was stored; what was typed since the press stays, and is not saved yet', async () => {
  // Does nothing until a request has come in; each request then puts its own resolver here, so it
  // is called once for each save.
  let answer = () => {};
  const server = startTestServer(async ({ data }) => {
    await new Promise<void>((resolve) => {
      answer = resolve;
    });
    // A colleague has changed the building.
    const { room_name, notes } = JSON.parse(data ?? '');
    return { data: { data: { ...room, room_name: room_name.toUpperCase(), building: 'B', notes } } };
  });
  const screen = await render(<RoomForm />);
  await screen.getByLabelText('Room').fill('Lab 2');
  await userEvent.keyboard('{Enter}');
  await screen.getByLabelText('Notes').fill('Two sinks');
  await expect.poll(() => server.requests).toHaveLength(1);
  answer();
  await expect.element(screen.getByLabelText('Room')).toHaveValue('LAB 2');
  await expect.element(screen.getByLabelText('Building')).toHaveValue('B');
  await expect.element(screen.getByLabelText('Notes')).toHaveValue('Two sinks');
  await expect.element(screen.getByText('Not saved')).toBeVisible();

  await screen.getByText('Save', { exact: true }).click();
  await expect.poll(() => server.requests).toHaveLength(2);
  // The second save is compared with the first reply, not with the typed "Lab 2"; the notes were
  // still empty on record.
  const shown = new URLSearchParams(server.header('X-Former-Values').at(-1) ?? '');
  expect(Object.fromEntries(shown)).toMatchObject({
    room_name: digestOf('LAB 2'),
    building: digestOf('B'),
    notes: '',
  });
  answer();
  await expect.element(screen.getByText('All saved')).toBeVisible();
});

test('who takes what a colleague has saved meanwhile has nothing left to save', async () => {
  // The refusal makes "One sink" the `kept` value of the notes; once the draft takes it too, the
  // two no longer differ.
  const conflicts = { notes: { stored: 'One sink', sent: 'Two sinks' } };
  startTestServer(() => ({ status: 409, data: { message: 'Changed meanwhile.', conflicts } }));
  const screen = await render(<RoomForm />);
  await screen.getByLabelText('Notes').fill('Two sinks');
  await userEvent.keyboard('{Enter}');
  await screen.getByRole('button', { name: 'Use this' }).click();
  await expect.element(screen.getByLabelText('Notes')).toHaveValue('One sink');
  await expect.element(screen.getByText('All saved')).toBeVisible();
});
