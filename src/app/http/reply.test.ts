/*
 * Checks which single line of text a failed request comes down to, and which part of a reply's
 * body counts as the record.
 */
import { expect, test } from 'vitest';
import { describeRequestError, ShownError, unwrapResponseData } from './reply';
import { RequestError } from './send';

/**
 * Without data there is still a response, which leads to the fallback; an error without any
 * response means a lost connection.
 */
const refusal = (status: number, data: unknown = null) => new RequestError('Refused', { status, data });

const unreachable = 'Unable to reach the Nimbra service. Check your connection and try again.';

test.each<[string, unknown, string]>([
  [
    'the first field message that is not empty',
    refusal(422, { message: 'Invalid.', errors: { lrn: ['', 'Use 12 digits.'], name: ['Required.'] } }),
    'Use 12 digits.',
  ],
  [
    'the message when no field has one',
    refusal(422, { message: 'Year closed.', errors: { lrn: [] } }),
    'Year closed.',
  ],
  ['the fallback for a reply without a body', refusal(500), 'Not saved.'],
  ['the lost connection', new RequestError('Cut off'), unreachable],
  ["the client's own text", new ShownError('Offline storage is full.'), 'Offline storage is full.'],
])('a failure shows %s', (_what, error, text) => {
  expect(describeRequestError(error, 'Not saved.')).toBe(text);
});

// A null `data` doesn't count as a wrapper, so the whole body is the record; an empty string is
// kept, and only a missing body becomes {}.
test.each<[unknown, unknown]>([
  [{ data: { id: 1 } }, { id: 1 }],
  [{ id: 1 }, { id: 1 }],
  [
    { data: null, id: 1 },
    { data: null, id: 1 },
  ],
  [{ data: [] }, []],
  ['', ''],
  [null, {}],
])('the record in %j is %j', (body, record) => {
  expect(unwrapResponseData({ data: body })).toEqual(record);
});
