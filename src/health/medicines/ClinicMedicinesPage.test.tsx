/*
 * Runs the medicines page in the workspace against a test server, from the low stock filter to a
 * transaction whose first reply is lost. The handler counts the posts, so the test can tell a form
 * that was held back from one that was sent.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { ClinicMedicinesData } from '../records';
import { ClinicMedicinesPage } from './ClinicMedicinesPage';

const medicine = (id: number, medicine_name: string, stock_quantity: number, reorder_level: number) => ({
  ...{ id, medicine_name, stock_quantity, reorder_level },
  ...{ generic_name: null, medicine_type: null, unit: 'tablet', expiry_date: null, common_uses: null },
});
/**
 * Cetirizine has 20 with a reorder level of 20, so stock that equals the level already counts as
 * low; Paracetamol with 500 against 100 does not.
 */
const reply: ClinicMedicinesData = {
  medicines: [medicine(1, 'Cetirizine', 20, 20), medicine(2, 'Paracetamol', 500, 100)],
  transactions: [],
  students: Array.from({ length: 60 }, (_, at) => ({
    id: at + 1,
    name: `Learner ${at + 1}`,
    section_name: 'Rosal',
  })),
};

test('low stock is found, and what a lost reply leaves open counts once', async () => {
  let replies = 0;
  const server = startTestServer(({ method }) => {
    if (method !== 'post') return { data: { data: reply } };
    replies += 1;
    // The first post gets no answer and the next one succeeds, as when somebody presses again
    // after a broken connection.
    return replies === 1 ? 'unreachable' : { data: { data: {} } };
  });
  const { screen } = await openInWorkspace(<ClinicMedicinesPage />, '/health/medicines');
  await screen.getByRole('button', { name: '1 Low stock' }).click();
  await expect.element(screen.getByText('Cetirizine')).toBeVisible();
  await expect.element(screen.getByText('Paracetamol')).not.toBeInTheDocument();

  await screen.getByRole('button', { name: 'Record transaction' }).click();
  const dialog = screen.getByRole('dialog');
  await dialog.getByLabelText('Quantity').fill('2');
  // All 60 learners share the section, so the number is what singles out learner 60.
  await dialog.getByRole('combobox', { name: /^Learner/ }).fill('rosal 60');
  await userEvent.keyboard('{Enter}');
  const record = dialog.getByRole('button', { name: 'Record transaction' });
  // Nobody has said which medicine it was.
  await record.click();
  // No post yet: the missing medicine kept the form from being sent.
  expect(replies).toBe(0);
  await dialog.getByLabelText('Medicine').selectOptions('Paracetamol · 500 tablet');
  await record.click();
  await expect.element(dialog.getByRole('alert')).toBeVisible();
  await record.click();
  await expect.element(dialog).not.toBeInTheDocument();
  // Both posts must carry the same key, and there must be no third. Requests without the header
  // are filtered out first.
  const [first, second, ...others] = server.header('Idempotency-Key').filter(Boolean);
  expect([second, others]).toEqual([first, []]);
  const sent = server.requests.find(({ method }) => method === 'post');
  expect(JSON.parse(sent?.data ?? '')).toMatchObject({ medicine_id: 2, quantity: 2, student_id: 60 });
});
