/*
 * Checks when a tournament may begin and how the form adapts to what the server offers.
 */
import { expect, test } from 'vitest';
import type { TournamentOptions } from './api';
import { fitted, tournamentDefaults, withFormat } from './form';
import { waitingFor } from './progress';

/**
 * Makes one accepted participant for each team given, with the position in the list as user id.
 */
const players = (...teams: (string | null)[]) =>
  teams.map((team, user_id) => ({ user_id, name: '', status: 'accepted', online: false, team }));

test.each([
  ['three in two teams', 'doubles', players('A', 'A', 'B'), false],
  ['two full teams', 'doubles', players('A', 'A', 'B', 'B'), true],
  ['someone without a team', 'doubles', players('A', 'A', 'B', 'B', null), false],
  ['three for groups of four', 'four', players(null, null, null), false],
  ['two players', 'individual', players(null, null), true],
])('%s', (_, format, participants, isReady) => {
  // An empty answer means ready, so each row compares that with what it expects.
  expect(waitingFor({ settings: { managed: true, format }, participants }) === '').toBe(isReady);
  // Without `managed` there is nothing to wait for, not even with nobody on the roster.
  expect(waitingFor({ settings: { format }, participants: [] })).toBe('');
});

test('the form keeps to what the server offers', () => {
  const options: TournamentOptions = {
    permissions: { can_create: true, can_school: false, can_grade: true, can_section: false },
    formats: { four: 'Four' },
    eligibilities: {},
    entry_modes: {},
    sections: [],
    grades: [],
  };
  // Section isn't permitted, which leaves grade as the first scope; "individual" isn't offered and
  // becomes "four", which brings the limit from 8 to 4.
  const form = fitted(tournamentDefaults, options);
  expect(form).toMatchObject({ scope_type: 'grade', format: 'four', playoff_limit: 4 });
  // `toBe` asks for the same object, not just an equal one.
  expect(fitted(form, options)).toBe(form);
  expect(withFormat(form, 'doubles').playoff_limit).toBe(8);
});
