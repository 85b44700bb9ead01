/*
 * Checks that a certificate typed by hand and then clicked in the list ends up ticked once.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { NationalCertificatesPicker } from './NationalCertificatesPicker';

/**
 * Holds the names as a form would and shows them in an output element, which has the role
 * "status".
 */
function Picker() {
  const [names, setNames] = useState('');
  return (
    <>
      <NationalCertificatesPicker value={names} onChange={setNames} />
      <output>{names}</output>
    </>
  );
}

// Both spellings must end as the listed name.
test.each(['Cookery NC II', 'Cookery NC 2'])(
  '%s, typed and then found in the list, is ticked there',
  async (typed) => {
    const screen = await render(<Picker />);
    await screen.getByText('Select national certificates').click();
    await screen.getByLabelText('Custom national certificate').fill(typed);
    const listed = screen.getByRole('checkbox', { name: 'Cookery NC II' });
    await listed.click();
    // The typed name already counts as chosen, so a plain toggle would remove it here.
    await expect.element(listed).toBeChecked();
    await expect.element(screen.getByRole('status')).toHaveTextContent(/^Cookery NC II$/);
  },
);
