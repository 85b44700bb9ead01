/*
 * Takes the first record of each directory type, sets its optional fields to null and saves it, as
 * a form would with those fields cleared. The optional fields come from the same definitions that
 * the client uses, so a field added there is covered here too.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { directoryEntityFields } from '../../src/directory/entityFields.ts';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

test.each(['sections', 'rooms', 'teachers', 'subjects', 'students'] as const)(
  'the form for %s can be saved with every optional field left empty',
  async (type) => {
    const send = await school.signIn('principal');
    const [record] = (await send('GET', `/tavrel/${type}`)).data.data;
    const optional = directoryEntityFields[type].fields.filter(({ required }) => !required);
    const emptied = { ...record, ...Object.fromEntries(optional.map(({ key }) => [key, null])) };
    const { status, data } = await send('PUT', `/tavrel/${type}/${record.id}`, emptied);
    // Comparing both values at once makes a failure show which fields were refused, not just the
    // status.
    expect([status, data.errors]).toEqual([200, undefined]);
  },
);
