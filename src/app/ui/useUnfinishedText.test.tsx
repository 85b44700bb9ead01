/*
 * Checks that text left unfinished on the device can be gone on with in one place only. A small
 * form keeps its amount through `useUnfinishedText`, and two copies of it on one page stand for
 * two tabs. The order matters: the text must be kept before the two mount and search for it, and
 * forgotten before the second one tries to take it.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { setAuthToken } from '@/app/http/apiClient';
import { alignScopeWithUser, clearScope } from '@/app/http/schoolScope';
import { untilForgotten, untilKept } from '@/app/saving/testTexts';
import { TextField } from './TextField';
import { useUnfinishedText } from './useUnfinishedText';

function CashForm({ tab }: { tab: string }) {
  const [amount, setAmount] = useState('');
  const { offer, end } = useUnfinishedText({
    keepAs: 'cash',
    text: amount ? { amount } : null,
    goOn: (text) => setAmount(text.amount),
  });
  return (
    <section aria-label={tab}>
      {offer}
      <TextField label="Amount" value={amount} onChange={setAmount} />
      <button type="button" onClick={end}>
        Record
      </button>
    </section>
  );
}

test('what one tab has gone on with and saved is not gone on with in another', async () => {
  setAuthToken('token');
  alignScopeWithUser({ id: 73, school_id: 1 });
  const former = await render(<CashForm tab="Former" />);
  await former.getByLabelText('Amount').fill('43.21');
  await former.unmount();
  await untilKept('43.21');

  const screen = await render(['First', 'Second'].map((tab) => <CashForm key={tab} tab={tab} />));
  const first = screen.getByRole('region', { name: 'First' });
  const second = screen.getByRole('region', { name: 'Second' });
  const goOn = { name: 'Go on with it' };
  await expect.element(second.getByRole('button', goOn)).toBeVisible();
  await first.getByRole('button', goOn).click();
  await expect.element(first.getByLabelText('Amount')).toHaveValue('43.21');
  await first.getByRole('button', { name: 'Record' }).click();
  await untilForgotten('43.21');

  // The second form still offers what it found earlier. Taking it now yields nothing, so `goOn`
  // isn't called, the amount stays empty and the offer goes.
  await second.getByRole('button', goOn).click();
  await expect.element(second.getByRole('button', goOn)).not.toBeInTheDocument();
  await expect.element(second.getByLabelText('Amount')).toHaveValue('');
  setAuthToken(null);
  clearScope();
});
