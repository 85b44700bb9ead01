/*
 * Checks what `withoutSecrets` leaves of a form's values: each row holds the words for the test's
 * title, what was typed and what may stay.
 */
import { expect, test } from 'vitest';
import { withoutSecrets } from './unfinishedTexts';

const agenda = new Blob(['Agenda']);

// The last row guards the edges of the name pattern: `secretary` doesn't end in `secret`, and
// `signatory` isn't `signature`.
test.each([
  ['passwords', { username: 'ana', password: 'x', password_confirmation: 'x' }, { username: 'ana' }],
  ['a password further down', { mail: { smtp_password: 'x', port: 25 } }, { mail: { port: 25 } }],
  ['files', { title: 'Meeting', agenda, pages: [agenda] }, { title: 'Meeting' }],
  ['drawn signatures', { remarks: 'Good', drawn: 'data:image/png;base64,iVBOR' }, { remarks: 'Good' }],
  [
    'nothing else',
    { secretary: 'Ana', signatory_teacher_id: 4 },
    { secretary: 'Ana', signatory_teacher_id: 4 },
  ],
])('of a form, the device keeps all but %s', (_what, typed, kept) => {
  expect(withoutSecrets(typed)).toEqual(kept);
});
