/*
 * Drives FamilyTreeView against a test server to check what the dialog of a parent sends, when it
 * closes and when the record is asked for again. Most tests start from openMaria, which renders
 * one shared record and opens the guardian card of Maria Reyes. They then fill in the forms and
 * compare the addresses and JSON bodies of the requests with the expected ones. The last test
 * opens no person and checks whether the family stays on view after a failed reading.
 */
import { expect, test, vi } from 'vitest';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { FamilyTreeView } from './FamilyTreeView';
import { normalizeFamilyRecord } from './familyRecord';

/**
 * Left out, can_edit is undefined, which the guardian tests show to be enough for a learner to be
 * offered; only an explicit false, as for Cara, keeps one out of the choices.
 */
const child = (id: number, name: string, can_edit?: boolean) => ({
  id,
  display_name: name,
  can_edit,
  grade: { id: 1, name: 'Grade 7', level: 7 },
  section: { id: 12, name: 'Sampaguita' },
  relationship: { value: 'guardian', label: 'Guardian' },
});
/**
 * The fixture has the shape of a server reply and goes through the normalizer, so a change there
 * shows up in these tests too. With can_view_contacts false, the contact form can't show what is
 * stored, which is what the first test is about.
 */
const detail = normalizeFamilyRecord({
  data: {
    scope: { school_year: { id: 3, label: '2026-2027' }, school: { id: 1, name: 'Maliwanag' } },
    parent: { id: 7, firstname: 'Maria', lastname: 'Reyes', display_name: 'Maria Reyes' },
    parents: [{ id: 7, display_name: 'Maria Reyes', relationship_labels: ['Guardian'] }],
    children: [child(5, 'Ana Cruz'), child(6, 'Ben Cruz'), child(8, 'Cara Cruz', false)],
    summary: { children_count: 3, relationship_labels: ['Guardian'] },
    permissions: { can_view_contacts: false, can_update_family_status: true },
  },
});

/**
 * canEdit and mayLeave are set on the parents of the record, while the view's own canEdit stays
 * true. Passing false therefore takes away the right to this parent alone.
 */
async function openMaria(
  answer: (request: SentRequest) => { status: number },
  canEdit?: boolean,
  mayLeave?: number[],
) {
  const server = startTestServer(answer);
  const onRetry = vi.fn();
  const { screen } = await openInWorkspace(
    <FamilyTreeView
      canEdit
      state={{
        loading: false,
        error: '',
        detail: { ...detail, parents: detail.parents.map((parent) => ({ ...parent, canEdit, mayLeave })) },
      }}
      selection={{ schoolId: 1, schoolYearId: 3, parentId: 7 }}
      onRetry={onRetry}
    />,
    '/',
  );
  await screen.getByRole('button', { name: /Maria Reyes.*View guardian details/ }).click();
  // Reads the server's list anew at each call, so a test can poll it until a request has arrived.
  const sent = () => server.requests.map(({ url, data }) => [url, JSON.parse(data ?? '')]);
  return { screen, dialog: screen.getByRole('dialog', { name: 'Maria Reyes', exact: true }), sent, onRetry };
}

test('whoever doesn’t see the stored contacts changes only those they fill in', async () => {
  // The answer closes over this variable, so setting it to 200 later makes the same server succeed
  // on the second attempt.
  let status = 500;
  const { dialog, sent, onRetry } = await openMaria(() => ({ status }));
  await dialog.getByLabelText('Email').fill('maria@mail.example');
  await dialog.getByRole('button', { name: 'Update contact' }).click();
  await expect.element(dialog.getByRole('alert')).toBeVisible();
  await expect.element(dialog.getByLabelText('Email')).toHaveValue('maria@mail.example');
  // A failed save has changed nothing, so there is no reason to read the record again, and the
  // dialog keeps what was typed.
  expect(onRetry).not.toHaveBeenCalled();
  status = 200;
  await dialog.getByRole('button', { name: 'Update contact' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(onRetry).toHaveBeenCalledOnce();
  // The contact number was not filled in and must be absent from the body, since a key that is
  // left out leaves the stored value alone. The failed and the repeated attempt send the same.
  const change = ['/community/parents/7', { school_year_id: 3, email: 'maria@mail.example' }];
  expect(sent()).toEqual([change, change]);
});

test('what is typed in one form stays when another one is saved', async () => {
  const { dialog, sent, onRetry } = await openMaria(() => ({ status: 200 }));
  await dialog.getByLabelText('Email').fill('maria@mail.example');
  await dialog.getByLabelText('Family status').selectOptions('Separated');
  await dialog.getByRole('button', { name: 'Save family status' }).click();
  // The status is saved, but the typed email is not, so the dialog has to stay open and say so.
  await expect.element(dialog.getByText(/What else you have changed here isn’t yet/)).toBeVisible();
  await expect.element(dialog.getByLabelText('Email')).toHaveValue('maria@mail.example');
  // Emptied to be typed anew, it holds nothing for a moment.
  await dialog.getByLabelText('Email').fill('');
  await dialog.getByLabelText('Email').fill('maria.reyes@mail.example');
  await dialog.getByRole('button', { name: 'Update contact' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // Two requests, the status first and the contact second, yet a single rereading at the end:
  // onRetry would otherwise replace the record under the form still being filled in.
  expect(sent().map(([url]) => url)).toEqual([expect.any(String), '/community/parents/7']);
  expect(onRetry).toHaveBeenCalledOnce();
});

test('a status that is set back after it was saved is still to be saved', async () => {
  const { dialog, sent, onRetry } = await openMaria(() => ({ status: 200 }));
  const status = dialog.getByLabelText('Family status');
  const saveStatus = dialog.getByRole('button', { name: 'Save family status' });
  // Taken from the field itself, as the fixture names no family status; this is the value the
  // record starts with.
  const former = (status.element() as HTMLSelectElement).value;
  // An unsaved contact number keeps the dialog open once the status is saved; without it there
  // would be no chance to set the status back.
  await dialog.getByLabelText('Contact number').fill('09171234567');
  await status.selectOptions('Separated');
  await saveStatus.click();
  await expect.element(dialog.getByText(/What else you have changed here isn’t yet/)).toBeVisible();
  await status.selectOptions(former);
  await dialog.getByRole('button', { name: 'Update contact' }).click();
  // Waits for the contact request to be sent. The dialog must then still be open, because the
  // status now differs from "Separated", the value saved last, although it equals the one the
  // record was opened with.
  await expect.poll(sent).toHaveLength(2);
  await saveStatus.click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(sent().at(-1)).toEqual([expect.any(String), expect.objectContaining({ status: former })]);
  expect(onRetry).toHaveBeenCalledOnce();
});

test('a guardian is named for the learner whom the user chooses', async () => {
  // Maria is only known as the guardian of Cara, who is in another adviser’s class.
  const { dialog, sent } = await openMaria(() => ({ status: 200 }), false);
  // The first press opens the form with the learner and relationship fields; the button of the
  // same name further down sends it.
  await dialog.getByRole('button', { name: 'Mark as my guardian' }).click();
  // Ana and Ben are offered, Cara is not. The contact button is gone because canEdit is false for
  // this parent.
  expect(dialog.getByRole('option', { name: /Cruz/ }).elements()).toHaveLength(2);
  expect(dialog.getByRole('button', { name: 'Update contact' }).elements()).toHaveLength(0);
  await dialog.getByLabelText('Learner').selectOptions('Ben Cruz');
  await dialog.getByLabelText('Guardian relationship').selectOptions('Aunt');
  await dialog.getByRole('button', { name: 'Mark as my guardian' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  // The learner goes into the path by id, 6 for Ben, and the relationship is sent as the value
  // "aunt", not as its label.
  expect(sent()).toEqual([
    [
      '/family-links/students/6/guardian',
      { school_id: 1, school_year_id: 3, parent_id: 7, guardian_relationship: 'aunt' },
    ],
  ]);
});

test('only the learner whose guardian she need not stay offers to take her off', async () => {
  // 6 is Ben's id, so he is the one learner in mayLeave.
  const { dialog, sent } = await openMaria(() => ({ status: 200 }), false, [6]);
  const relationship = dialog.getByLabelText('Guardian relationship');
  const off = dialog.getByRole('option', { name: 'Not this learner’s guardian' });
  await dialog.getByLabelText('Learner').selectOptions('Ben Cruz');
  await relationship.selectOptions('Not this learner’s guardian');
  // Changing to Ana while the removal is chosen must drop that choice along with its option; the
  // field falls back to "relative" instead of carrying the removal over to her.
  await dialog.getByLabelText('Learner').selectOptions('Ana Cruz');
  expect(off.elements()).toHaveLength(0);
  await expect.element(relationship).toHaveValue('relative');
  await dialog.getByLabelText('Learner').selectOptions('Ben Cruz');
  await relationship.selectOptions('Not this learner’s guardian');
  await dialog.getByRole('button', { name: 'Take off this learner’s record' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(sent()).toEqual([
    ['/family-links/students/6/guardian', expect.objectContaining({ guardian_relationship: 'none' })],
  ]);
});

// The last entry of a row says whether the family stays on view. An error alone keeps the record
// already loaded, whereas forbidden hides it, though both states still hold the same detail.
test.each([
  ['a lost connection', {}, true],
  ['a right that was taken away', { forbidden: true }, false],
])('a family that can’t be read again for %s', async (_reason, kind, stays) => {
  startTestServer(() => ({ status: 200 }));
  const { screen } = await openInWorkspace(
    <FamilyTreeView
      state={{ loading: false, error: 'It could not be read.', detail, ...kind }}
      selection={{ schoolId: 1, schoolYearId: 3, parentId: 7 }}
      onRetry={vi.fn()}
    />,
    '/',
  );
  // The reason is shown in both cases: in the warning above the record, or in place of it.
  await expect.element(screen.getByText('It could not be read.')).toBeVisible();
  expect(screen.getByText('Ana Cruz').elements()).toHaveLength(stays ? 1 : 0);
});
