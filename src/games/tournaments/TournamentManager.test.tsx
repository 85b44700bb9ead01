/*
 * Runs the tournament page against a test server to check that the one form, shared by creating
 * and editing, doesn't carry things over from one use to the other. The first test follows a
 * refusal, the second the typed and loaded settings.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { GameTournament, TournamentOptions } from './api';
import { TournamentManager } from './TournamentManager';

/**
 * `can_create` is what makes the form appear at all.
 */
const options: TournamentOptions = {
  permissions: { can_create: true, can_school: true, can_grade: false, can_section: false },
  formats: { individual: '1 vs 1' },
  eligibilities: { students: 'Learners' },
  entry_modes: { all: 'Anyone eligible may join' },
  sections: [],
  grades: [],
};
/**
 * The phase, `can_manage` and `settings.managed` together bring up the part with the Edit settings
 * button, which both tests need.
 */
const cup: GameTournament = {
  id: 5,
  name: 'Spring cup',
  phase: 'registration',
  scope_type: 'school',
  section_id: null,
  grade_level_id: null,
  settings: { managed: true },
  can_register: false,
  can_start: false,
  can_manage: true,
  champion_id: null,
  entries: [],
  participants: [],
  matches: [],
  standings: [],
  recommendations: [],
};

test('why a new tournament was refused is not said of the one that is edited next', async () => {
  startTestServer(({ method, url }) => {
    // Every post is refused, so the form keeps its text and shows the reason.
    if (method === 'post') return { status: 422, data: { errors: { name: ['This name is taken.'] } } };
    if (url.endsWith('/options')) return { data: { data: options } };
    return { data: { data: url.endsWith('/5') ? cup : [cup] } };
  });
  // The address names tournament 5, so it is open from the start and its settings can be reached
  // without a click in the list.
  const { screen } = await openInWorkspace(
    <TournamentManager kind="dama" userId={3} onOpenGame={() => {}} />,
    '/games/dama?tournament=5',
  );
  // The same words stand on the summary and on the submit button; the first is the summary, which
  // unfolds the form.
  await screen.getByText('Create tournament').first().click();
  const name = screen.getByRole('textbox', { name: /^Name/ });
  await name.fill('Winter cup');
  await screen.getByRole('button', { name: 'Create tournament' }).click();
  const refusal = screen.getByText('This name is taken.');
  await expect.element(refusal).toBeVisible();
  await screen.getByText('Manage settings & invitations').click();
  await screen.getByRole('button', { name: 'Edit settings' }).click();
  // The locator is resolved anew each time, so it now reads the field after the settings of the
  // cup were loaded into it.
  await expect.element(name).toHaveValue('Spring cup');
  await expect.element(refusal).not.toBeInTheDocument();
});

test('opening another tournament leaves none of the edited settings in the form for a new one', async () => {
  const other = { ...cup, id: 6, name: 'Autumn cup' };
  startTestServer(({ url }) => {
    if (url.endsWith('/options')) return { data: { data: options } };
    // The two single tournaments are told by the end of the address; anything else gets the list.
    return { data: { data: url.endsWith('/5') ? cup : url.endsWith('/6') ? other : [cup, other] } };
  });
  const { screen } = await openInWorkspace(
    <TournamentManager kind="dama" userId={3} onOpenGame={() => {}} />,
    '/games/dama?tournament=5',
  );
  await screen.getByText('Manage settings & invitations').click();
  await screen.getByRole('button', { name: 'Edit settings' }).click();
  const name = screen.getByRole('textbox', { name: /^Name/ });
  await expect.element(name).toHaveValue('Spring cup');
  // Leaves the editing by way of the list, without Cancel.
  await screen.getByRole('button', { name: /Autumn cup/ }).click();
  await expect.element(screen.getByRole('button', { name: 'Create tournament' })).toBeVisible();
  await expect.element(name).toHaveValue('');

  // The opposite case: nothing is being edited now, so opening a tournament must leave the
  // half-written one alone.
  await name.fill('Winter cup');
  await screen.getByRole('button', { name: /Spring cup/ }).click();
  await expect.element(name).toHaveValue('Winter cup');
});
