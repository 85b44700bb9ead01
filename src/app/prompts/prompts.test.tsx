/*
 * Drives the learner information and family forms against a test server that answers reads by
 * their URL. The server looks up `family` at each request, so a test can change it midway to let a
 * submission become pending. What the forms have written is read back through `sent()`, after
 * waiting for the page to show that the save is over. Tests about kept text sign a user in first
 * and sign out at their end.
 */
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { setAuthToken } from '@/app/http/apiClient';
import { alignScopeWithUser, clearScope } from '@/app/http/schoolScope';
import { startTestServer } from '@/app/http/testServer';
import { untilKept } from '@/app/saving/testTexts';
import { UnsavedParts } from '@/app/ui/unsavedParts';
import { FamilyDetailsForm } from './FamilyDetailsForm';
import { FamilyDetailsPrompt } from './FamilyDetailsPrompt';
import { LearnerOtherInfoPrompt } from './LearnerOtherInfoPrompt';

let school: ReturnType<typeof startTestServer>;
let family: object;
/**
 * One flag is 0 instead of `false` and three are absent, so the form has to turn both into
 * booleans.
 */
const flags = { is_4ps_beneficiary: true, is_sned_recipient: 0, completed: false };

beforeEach(() => {
  // The mark of an earlier reminder lies in session storage and would keep the dialog shut in the
  // next test.
  sessionStorage.clear();
  family = { relationships: [], request: null };
  school = startTestServer(({ url, method }) => {
    // Whatever isn't a read succeeds with a completed record, whichever URL it went to.
    if (method !== 'get') return { data: { data: { ...flags, completed: true } } };
    const replies: Record<string, object> = {
      '/tavrel/profile': { student_id: 4, school_id: 1, school_year_id: 2 },
      '/tavrel/students/4/other-information': flags,
      '/family-profile/students/4': family,
    };
    return { data: { data: replies[url] } };
  });
});

/**
 * Expects each write to have a body: an empty string isn't JSON and would throw here.
 */
const sent = () =>
  school.requests.filter(({ method }) => method !== 'get').map(({ data }) => JSON.parse(data ?? ''));

test('a learner is reminded once a session, and all five answers are saved', async () => {
  const screen = await render(<LearnerOtherInfoPrompt enabled />);
  // Turns the recorded 0 into `true`. The 4Ps flag isn't touched and must still be sent as `true`.
  await screen.getByLabelText('SNED recipient').click();
  await screen.getByRole('button', { name: 'Save learner information' }).click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(sent()).toEqual([
    {
      is_4ps_beneficiary: true,
      is_alive_learner: false,
      is_sned_recipient: true,
      is_muslim_learner: false,
      is_ip_learner: false,
    },
  ]);
  await screen.unmount();
  // The first mount has fetched the information already, so only the URLs after this point count.
  const before = school.requests.length;
  const again = await render(<LearnerOtherInfoPrompt enabled />);
  await expect.poll(() => school.urls().slice(before)).not.toContain('/tavrel/students/4/other-information');
  expect(again.getByRole('dialog').query()).toBeNull();
});

test('a family is submitted with its mother, names trimmed', async () => {
  const screen = await render(<FamilyDetailsPrompt enabled />);
  await screen.getByLabelText('First name').fill(' Luz ');
  await screen.getByLabelText('Current or married surname').fill('Cruz');
  // Added and removed again, the guardian must leave nothing behind in the submission.
  await screen.getByRole('button', { name: 'Add guardian' }).click();
  await screen.getByRole('button', { name: 'Remove guardian' }).click();
  await screen.getByRole('button', { name: 'Submit for school approval' }).click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  // Extra fields are ignored by `toMatchObject`, but the length of an array isn't, so a second
  // member would fail this.
  expect(sent()).toMatchObject([
    {
      school_id: 1,
      school_year_id: 2,
      members: [{ relationship: 'mother', firstname: 'Luz', lastname: 'Cruz' }],
    },
  ]);
});

test('nobody is asked for a family that waits for its approval', async () => {
  family = { relationships: [], request: { status: 'pending' } };
  const screen = await render(<FamilyDetailsPrompt enabled />);
  await expect.poll(() => school.urls()).toContain('/family-profile/students/4');
  // Right after the request the dialog would be absent in any case; a frame more gives the reply a
  // chance to show.
  await new Promise(requestAnimationFrame);
  expect(screen.getByRole('dialog').query()).toBeNull();
});

test('a family that was sent without an answer holds nobody on the page once it waits for approval', async () => {
  // The number of parts that hold the page at the moment: `holdPart` adds one, and the function it
  // returns takes it off again.
  let held = 0;
  const holdPart = () => {
    held += 1;
    return () => {
      held -= 1;
    };
  };
  const usual = school.answer;
  // A write makes the family pending and then fails as unreachable, as when the server has stored
  // a submission but its reply got lost. Reads keep the usual handler, so a later one finds the
  // pending request.
  school.answer = (request) => {
    if (request.method === 'get') return usual(request);
    family = { relationships: [], request: { status: 'pending' } };
    return 'unreachable';
  };
  const screen = await render(
    <UnsavedParts value={holdPart}>
      <FamilyDetailsForm profile={{ student_id: 4, school_id: 1, school_year_id: 2 }} />
    </UnsavedParts>,
  );
  await screen.getByLabelText('First name').fill('Luz');
  await screen.getByLabelText('Current or married surname').fill('Cruz');
  // Checked before submitting, so that the zero at the end shows a release and not a part that was
  // never held. Two filled fields make one part.
  expect(held).toBe(1);
  await screen.getByRole('button', { name: 'Submit for school approval' }).click();
  await expect.element(screen.getByText('Your adviser has been notified.')).toBeVisible();
  expect(held).toBe(0);
});

test('a learner on a phone who has sent the family sees that it waits for approval', async () => {
  const profile = { student_id: 4, school_id: 1, school_year_id: 2 };
  // The tall block below the form gives the page room to scroll.
  const screen = await render(
    <>
      <FamilyDetailsForm profile={profile} />
      <div style={{ height: 2000 }}>The family tree</div>
    </>,
  );
  await screen.getByLabelText('First name').fill('Luz');
  await screen.getByLabelText('Current or married surname').fill('Cruz');
  const submit = screen.getByRole('button', { name: 'Submit for school approval' });
  // Puts the button at the top edge, which moves what stands above it out of view.
  submit.element().scrollIntoView({ block: 'start' });
  family = { relationships: [], request: { status: 'pending' } };
  await submit.click();
  // Stricter than being visible: a message above the scrolled edge would fail this.
  await expect.element(screen.getByText('Your adviser has been notified.')).toBeInViewport();
});

test('the family that a learner was typing when the page ended is offered again', async () => {
  setAuthToken('token');
  // The next test signs in as user 73, so the two don't share a user.
  alignScopeWithUser({ id: 71, school_id: 1 });
  const profile = { student_id: 4, school_id: 1, school_year_id: 2 };
  const screen = await render(<FamilyDetailsForm profile={profile} />);
  await screen.getByLabelText('First name').fill('Luz');
  await screen.unmount();
  // The second form is mounted only once the text has been kept; otherwise it could find nothing
  // to offer.
  await untilKept('Luz');
  const again = await render(<FamilyDetailsForm profile={profile} />);
  await again.getByRole('button', { name: 'Go on with it' }).click();
  await expect.element(again.getByLabelText('First name')).toHaveValue('Luz');
  setAuthToken(null);
  clearScope();
});

test('a learner who continues later finds what was typed', async () => {
  setAuthToken('token');
  alignScopeWithUser({ id: 73, school_id: 1 });
  const screen = await render(<FamilyDetailsPrompt enabled />);
  await screen.getByLabelText('First name').fill('Rosa');
  await screen.getByRole('button', { name: 'Continue later' }).click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  await screen.unmount();
  await untilKept('Rosa');
  // Typed in the prompt but looked for in the form itself, so both must share what is kept.
  const later = await render(
    <FamilyDetailsForm profile={{ student_id: 4, school_id: 1, school_year_id: 2 }} />,
  );
  await later.getByRole('button', { name: 'Go on with it' }).click();
  await expect.element(later.getByLabelText('First name')).toHaveValue('Rosa');
  setAuthToken(null);
  clearScope();
});

// Each row gives the button, the surname typed for the mother, the members that must arrive and
// how often the notice about unsent people must appear. With an emptied surname the guardian is
// sent alone. The correction sends the mother alone, which leaves the guardian unsent, hence the
// 1.
test.each([
  ['Submit for school approval', 'Santos', ['guardian Reyes', 'mother 5 Santos'], 0],
  ['Submit for school approval', '', ['guardian Reyes'], 0],
  ['Request surname correction', 'Santos', ['mother 5 Santos'], 1],
])('“%s” with the surname “%s” drops nothing that was typed', async (button, surname, members, left) => {
  const mother = { id: 5, firstname: 'Luz', lastname: 'Cruz', is_deceased: false };
  family = { relationships: ['mother', 'father'], mother, request: null };
  const profile = { student_id: 4, school_id: 1, school_year_id: 2 };
  const screen = await render(<FamilyDetailsForm profile={profile} />);
  await screen.getByRole('button', { name: 'Add guardian' }).click();
  await screen.getByLabelText('First name').fill('Rosa');
  // Anchored at the start, the pattern finds the guardian's field and not the mother's, whose
  // label ends with the word.
  await screen.getByRole('textbox', { name: /^Surname/ }).fill('Reyes');
  await screen.getByLabelText('Relationship to learner').fill('Grandmother');
  await screen.getByLabelText('Mother’s current or married surname').fill(surname);
  // Changed after the form has opened and before the click, so the form is still editable while
  // the test types.
  family = { ...family, request: { status: 'pending' } };
  await screen.getByRole('button', { name: button }).click();
  await expect.element(screen.getByText('Your adviser has been notified.')).toBeVisible();
  const [submission] = sent();
  // Joins what there is of relationship, record and surname: the mother with record 5 becomes
  // `mother 5 Santos`, and a guardian without a record `guardian Reyes`.
  const named = submission.members.map((member: Record<string, string | null>) =>
    [member.relationship, member.parent_id, member.lastname].filter(Boolean).join(' '),
  );
  expect(named).toEqual(members);
  // `elements()` gives an empty list when nothing matches, so rows with 0 and 1 can share this
  // check.
  expect(screen.getByText('Whoever else you have named was not sent').elements()).toHaveLength(left);
});
