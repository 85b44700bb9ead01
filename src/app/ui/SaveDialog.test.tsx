/*
 * Runs the save dialog in a browser against a test server, with a small medicine form as its
 * content. Each test opens the form through the page's button, types, and then compares what was
 * sent with what is seen. Together they follow a save that succeeds, is refused, meets a
 * colleague's change or gets no answer, and text left behind in a form that went away. The mock
 * for saved records is shared and cleared before each test, while the last test puts back the
 * clock, token and scope it has set.
 */
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setClock } from '@/app/dates/clock';
import { timeRoundTrip } from '@/app/dates/schoolTime';
import { apiClient, setAuthToken } from '@/app/http/apiClient';
import { recordsAt } from '@/app/http/recordsAt';
import { alignScopeWithUser, clearScope, selectScope } from '@/app/http/schoolScope';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { useLoad } from '@/app/http/useLoad';
import { browserWorkspaceStore } from '@/app/offline/browserStore';
import { Checkbox } from './Checkbox';
import { ChoiceField } from './ChoiceField';
import { DateField } from './DateField';
import { SaveDialog } from './SaveDialog';
import { TextAreaField } from './TextAreaField';
import { TextField } from './TextField';
import { watchForms } from './unfinishedForms';
import { hasUnfinishedForm } from './unsavedPages';

type Medicine = {
  id: number;
  medicine_name: string;
  stock: number | null;
  form: 'tablet' | 'syrup' | null;
  expires_on: string | null;
  is_controlled: boolean;
  notes: string | null;
};
const forms = [
  { value: 'tablet', label: 'Tablet' },
  { value: 'syrup', label: 'Syrup' },
] as const;
/**
 * The starting values matter to the tests: stock is a number and notes are null, while the fields
 * send text.
 */
const medicine: Medicine = {
  id: 4,
  medicine_name: 'Paracetamol',
  stock: 20,
  form: 'tablet',
  expires_on: '2027-03-01',
  is_controlled: false,
  notes: null,
};
const { save } = recordsAt<Medicine>('/clinic/medicines');
const onSaved = vi.fn();
// One mock serves all tests, so a count of exactly one call needs it cleared.
beforeEach(() => onSaved.mockClear());

/**
 * The dialog is mounted only while open, so each opening begins with a new form, and the button
 * that opened it stays on the page to take the focus back.
 */
function Medicines() {
  const [open, setOpen] = useState(false);
  const end = () => setOpen(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Edit Paracetamol
      </button>
      {open && (
        <SaveDialog
          title="Edit medicine"
          keepAs={`medicine ${medicine.id}`}
          record={medicine}
          save={save}
          onClose={end}
          onSaved={(saved) => {
            onSaved(saved);
            end();
          }}
        >
          {(field) => (
            <>
              <TextField label="Medicine name" required {...field('medicine_name')} />
              <TextField label="Stock" type="number" {...field('stock')} />
              <ChoiceField label="Form" blank="Select" choices={forms} {...field('form')} />
              <DateField label="Expires on" type="date" optional {...field('expires_on')} />
              <Checkbox label="Controlled" {...field('is_controlled')} />
              <TextAreaField label="Notes" {...field('notes')} />
            </>
          )}
        </SaveDialog>
      )}
    </>
  );
}

async function openForm() {
  const screen = await render(<Medicines />);
  await screen.getByText('Edit Paracetamol').click();
  return screen;
}
/**
 * A request that was never sent becomes an empty object, so the comparison fails and shows what is
 * lacking instead of the parser throwing.
 */
const bodyOf = (request: SentRequest | undefined) => JSON.parse(request?.data ?? '{}');

test('every kind of field edits the record; it is saved once, and one goes on where one was', async () => {
  // The promise runs its callback at once, so this placeholder is replaced before anyone calls it;
  // the server then holds its reply until the test lets it go.
  let answer = () => {};
  const waits = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const server = startTestServer(async () => {
    await waits;
    return { data: { data: { id: 4 } } };
  });
  const screen = await openForm();
  await screen.getByLabelText('Stock').fill('35');
  await screen.getByLabelText('Form').selectOptions('Syrup');
  await screen.getByLabelText('Expires on').fill('');
  await screen.getByLabelText('Controlled').click();
  await screen.getByLabelText('Notes').fill('Keep dry');
  const form = document.querySelector('form');
  form?.requestSubmit();
  // The second submit follows directly, before any answer; the single address expected below shows
  // that it sent nothing.
  form?.requestSubmit();
  await expect.element(screen.getByRole('button', { name: 'Saving…' })).toBeVisible();
  // Escape comes while the reply is still held back, and the save must nevertheless be reported
  // once.
  await userEvent.keyboard('{Escape}');
  answer();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(screen.getByText('Edit Paracetamol')).toHaveFocus();
  expect(server.urls()).toEqual(['/clinic/medicines/4']);
  // The whole form is sent, with the untouched name too. A typed number goes as text, and an
  // emptied date as an empty string rather than null.
  expect(bodyOf(server.requests[0])).toEqual({
    medicine_name: 'Paracetamol',
    stock: '35',
    form: 'syrup',
    expires_on: '',
    is_controlled: true,
    notes: 'Keep dry',
  });
  // The record handed on is the server's reply, not what was typed.
  expect(onSaved).toHaveBeenCalledExactlyOnceWith({ id: 4 });
});

test('all refusals stand beside their fields at once, and what names none above the buttons', async () => {
  // The form has no field for supplier_id, so its refusal has to appear in the footer.
  const errors = {
    medicine_name: ['This value is already in use.'],
    stock: ['Stock must be a whole number.'],
    supplier_id: ['Choose a supplier first.'],
  };
  startTestServer(() => ({ status: 422, data: { message: 'This value is already in use.', errors } }));
  const screen = await openForm();
  const stopWatching = watchForms();
  await screen.getByLabelText('Notes').fill('Keep dry');
  await screen.getByRole('button', { name: 'Save' }).click();
  const name = screen.getByLabelText('Medicine name');
  await expect.element(name).toHaveAccessibleDescription('This value is already in use.');
  await expect.element(name).toHaveFocus();
  await expect
    .element(screen.getByLabelText('Stock'))
    .toHaveAccessibleDescription('Stock must be a whole number.');
  // The text is compared as a whole: the reply's general message, already beside the name field,
  // must not be repeated here.
  expect(document.querySelector('.modal-dialog__footer .notice')?.textContent).toBe(
    'Choose a supplier first.',
  );
  // No update may restart the page over it.
  expect(hasUnfinishedForm()).toBe(true);
  // Typing into a refused field clears its error without another save, and the other entries stay.
  await name.fill('Paracetamol 500');
  await expect.element(name).toBeValid();
  await expect.element(screen.getByLabelText('Notes')).toHaveValue('Keep dry');
  stopWatching();
});

test('who was second sees what the colleague saved, and decides field by field', async () => {
  const conflicts = {
    stock: { stored: 12, sent: '35' },
    form: { stored: 'syrup', sent: '' },
    expires_on: { stored: '2027-10-15', sent: '2027-04-01' },
  };
  // A save is refused as long as it carries the same former values as the first one, so the second
  // passes only if the dialog has taken up what the colleague stored.
  const server = startTestServer(({ headers }) =>
    headers.get('X-Former-Values') === first
      ? { status: 409, data: { message: 'Changed meanwhile.', conflicts } }
      : { data: { data: { id: 4 } } },
  );
  // Declared after the handler that reads it, which is fine because the handler runs only when a
  // request comes.
  let first: string | null = null;
  const screen = await openForm();
  await screen.getByLabelText('Stock').fill('35');
  await screen.getByLabelText('Form').selectOptions('Select');
  await screen.getByLabelText('Expires on').fill('2027-04-01');
  const answer = server.answer;
  // Remembers the header before the reply is chosen, so the first save matches itself and gets the
  // 409. Later saves leave the remembered value alone.
  server.answer = (request) => {
    first ??= request.headers.get('X-Former-Values');
    return answer(request);
  };
  await screen.getByRole('button', { name: 'Save' }).click();
  await expect.element(screen.getByText('Someone else saved “12”.')).toBeVisible();
  // The stored value is shown as the field would show it: 2027-10-15 as a written date, and
  // "syrup" by its label.
  const expiry = screen.getByText('Someone else saved “Oct 15, 2027”.');
  await expiry.getByRole('button', { name: 'Use this' }).click();
  const syrup = screen.getByText('Someone else saved “Syrup”.');
  await syrup.getByRole('button', { name: 'Use this' }).click();
  await expect.element(syrup).not.toBeInTheDocument();
  await screen.getByRole('button', { name: 'Save' }).click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  // Stock was not taken over, so the user's 35 goes out again; the other two carry the colleague's
  // values.
  expect(bodyOf(server.requests[1])).toMatchObject({
    stock: '35',
    form: 'syrup',
    expires_on: '2027-10-15',
  });
});

/** What the page behind the form shows. */
function Shelf() {
  const { data } = useLoad(async () => (await apiClient.get<{ stock: number }>('/clinic/shelf')).data, []);
  return (
    <>
      <p>{data?.stock} on the shelf</p>
      <Medicines />
    </>
  );
}

test('whoever gets no answer reads that it may have been saved, and sees by any way out what was', async () => {
  let stock = 20;
  const server = startTestServer(({ method, data }) => {
    if (method === 'get') return { data: { stock } };
    // The stock is changed before the answer is lost, so the page behind can show the new number
    // only by loading it again.
    stock = Number(JSON.parse(data ?? '{}').stock);
    return 'unreachable';
  });
  const screen = await render(<Shelf />);
  // Exact, as a name otherwise also matches longer ones that contain it.
  const button = (name: string) => screen.getByRole('button', { name, exact: true });
  // Escape asks first and needs a second press, while Cancel leaves at once.
  const ways = [
    async () => {
      await userEvent.keyboard('{Escape}');
      await expect.element(screen.getByText(/^Your last try may have been saved/)).toBeVisible();
      await button('Close').click();
    },
    () => button('Cancel').click(),
  ];
  // The rounds save 35 and then 36, so the second cannot pass on the number the first left on the
  // page.
  for (const [at, leave] of ways.entries()) {
    await screen.getByText('Edit Paracetamol').click();
    await screen.getByLabelText('Stock').fill(String(35 + at));
    await button('Save').click();
    await expect.element(screen.getByText(/^Unable to reach/)).toBeVisible();
    await leave();
    await expect.element(screen.getByText(`${35 + at} on the shelf`)).toBeVisible();
  }

  await screen.getByText('Edit Paracetamol').click();
  // Nothing is sent in this last round, so discarding must cause no request, not even a reload of
  // the shelf.
  const asked = server.requests.length;
  await screen.getByLabelText('Stock').fill('50');
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByText(/^What you have entered here has not been saved/)).toBeVisible();
  await button('Discard').click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(server.requests).toHaveLength(asked);
});

test('what was typed into a form that went away is offered again, to its user alone and in that school year', async () => {
  const server = startTestServer(() => ({ data: { data: { id: 4 } } }));
  const kept = () => browserWorkspaceStore.list('unfinished:');
  const offer = /^You have unfinished text here from/;
  // User and scope are set before the form is drawn, since they decide whose kept text it may
  // offer.
  async function openFor(user: number, school_year_id: number | null = null) {
    setAuthToken('token');
    alignScopeWithUser({ id: user, school_id: 1 });
    selectScope({ school_id: 1, school_year_id });
    return openForm();
  }
  const first = await openFor(71);
  await first.getByLabelText('Notes').fill('Keep dry');
  // Taken off the page without Save or Cancel, so the text stays behind.
  await first.unmount();

  // First another user without a school year, then the same user in another year; neither may see
  // the offer.
  for (const [user, year] of [
    [72, null],
    [71, 2],
  ] as const) {
    const other = await openFor(user, year);
    await other.getByLabelText('Stock').fill('35');
    // Two entries are the first user's and this one's own. Waiting for them also gives an offer
    // time to appear before the next line looks for it just once.
    await expect.poll(kept).toHaveLength(2);
    expect(other.getByText(offer).query()).toBeNull();
    await other.getByRole('button', { name: 'Cancel' }).click();
    // Cancel drops only the text of this form, and the first user's remains.
    await expect.poll(kept).toHaveLength(1);
    await other.unmount();
  }

  const again = await openFor(71);
  await expect.element(again.getByText(offer)).toBeVisible();
  await again.getByRole('button', { name: 'Go on with it' }).click();
  await expect.element(again.getByLabelText('Notes')).toHaveValue('Keep dry');
  await expect.element(again.getByText(offer)).not.toBeInTheDocument();
  await again.getByRole('button', { name: 'Save' }).click();
  await expect.element(again.getByRole('dialog')).not.toBeInTheDocument();
  // Stock is the record's 20, so nothing of the 35 typed in the other two forms has crept in.
  expect(bodyOf(server.requests[0])).toMatchObject({ notes: 'Keep dry', stock: 20 });
  await expect.poll(kept).toEqual([]);

  await again.getByText('Edit Paracetamol').click();
  await again.getByLabelText('Notes').fill('Typed');
  await expect.poll(kept).toHaveLength(1);
  // The record's notes are null and the field is now empty; the two count as equal, so nothing is
  // left to keep.
  await again.getByLabelText('Notes').fill('');
  await expect.poll(kept).toEqual([]);

  await again.getByLabelText('Notes').fill('Typed long ago');
  await expect.poll(kept).toHaveLength(1);
  await again.unmount();
  // Fifteen days ahead, one more than two weeks.
  const inTwoWeeks = Date.now() + 15 * 86_400_000;
  const endTest = setClock(() => new Date(inTwoWeeks));
  // A phone that has lost its clock takes any text for an old one.
  const unheard = await openFor(71);
  await expect.element(unheard.getByText(offer)).toBeVisible();
  await unheard.unmount();
  // The text still offered a moment ago is expected to be gone at the next opening, once a time
  // has been passed in here.
  timeRoundTrip()(new Date().toISOString());
  await openFor(71);
  await expect.poll(kept).toEqual([]);
  // Clock, token and scope live outside the components, so unmounting would not reset them for
  // later tests.
  endTest();
  setAuthToken(null);
  clearScope();
});
