/*
 * Calls the payment requests with dummy arguments against a test server and checks which school
 * each one names.
 */
import { expect, test } from 'vitest';
import { selectScope } from '@/app/http/schoolScope';
import { startTestServer } from '@/app/http/testServer';
import * as api from './api';

test('every request is about the chosen school, so that no money stands under another name', async () => {
  const server = startTestServer();
  selectScope({ school_id: 2, school_year_id: 1 });
  // The public receipt is looked up without a chosen school, so it's left out.
  const { getPublicReceipt, ...requests } = api;
  for (const send of Object.values(requests) as ((...given: object[]) => Promise<unknown>)[]) {
    await send({ id: 1 }, [], {});
  }
  // Had the loop sent nothing, the check below would pass on an empty list.
  expect(server.requests.length).toBeGreaterThan(15);
  const elsewhere = server.requests.filter(({ params }) => params.school_id !== 2);
  expect(elsewhere.map(({ method, url }) => `${method} ${url}`)).toEqual([]);
});
