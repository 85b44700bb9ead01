/*
 * Follows the measurements from entry to report: a principal adds two runs and corrects one, and
 * the averages, the readiness check and the access of teachers and learners are compared with
 * that. The steps build on each other, so their order matters.
 */
import { expect, it } from 'vitest';
import { openTestSchool } from '../../../testSchool.ts';

const path = '/tavrel/research-evaluations';
/**
 * The participant code and the notes are empty on purpose to show that both may be left out.
 */
const run = {
  phase: 'after',
  workflow_name: 'Enrollment of a learner',
  participant_code: '',
  task_completion_seconds: 100,
  manual_steps: 4,
  duplicate_entries: 0,
  inconsistency_rate: 12.5,
  synchronization_failures: 0,
  traceability_success: false,
  usability_rating: 4,
  decision_usefulness_rating: 5,
  notes: '',
};

it('keeps the measurements of the heads, with their averages, for the staff', async () => {
  const school = openTestSchool();
  // Any measurements the school starts with would shift the averages below.
  school.server.db.run('DELETE FROM workflow_measurements');
  const principal = await school.signIn('principal');
  const teacher = await school.signIn('teacher');
  expect((await teacher('GET', path)).data).toMatchObject({ summary: {}, records: [], can_edit: false });

  expect((await principal('POST', path, run)).status).toBe(200);
  // The values differ from the first run in three fields only, so that their averages can be told
  // from either run.
  const second = { ...run, task_completion_seconds: 50, traceability_success: true, usability_rating: 5 };
  const { id } = (await principal('POST', path, second)).data;
  const refused = await principal('PUT', `${path}/${id}`, {
    ...second,
    usability_rating: 0,
    manual_steps: null,
  });
  // Both faults are named at once, and the refused change leaves the row as it was.
  expect(Object.keys(refused.errors ?? {}).sort()).toEqual(['manual_steps', 'usability_rating']);
  expect((await principal('PUT', `${path}/${id}`, { ...second, manual_steps: 1 })).status).toBe(200);
  expect((await teacher('PUT', `${path}/${id}`, second)).status).toBe(403);

  const { summary, records, can_edit } = (await principal('GET', path)).data;
  expect(can_edit).toBe(true);
  // The newest comes first, so the corrected run stands before the first one.
  expect(records).toMatchObject([{ id, manual_steps: 1, traceability_success: true }, { manual_steps: 4 }]);
  // Seconds are (100 + 50) / 2 = 75, steps (4 + 1) / 2 = 2.5 after the correction, and usability
  // (4 + 5) / 2 = 4.5. One of two runs was traceable, which makes 50 percent.
  expect(summary).toEqual({
    after: {
      samples: 2,
      completion_seconds: 75,
      manual_steps: 2.5,
      duplicates: 0,
      inconsistency_rate: 12.5,
      sync_failures: 0,
      traceability_success: 50,
      usability: 4.5,
      decision_usefulness: 5,
    },
  });
  // The readiness report counts the same two rows in its evidence.
  const { checks } = (await teacher('GET', '/tavrel/ai-readiness')).data;
  expect(checks).toContainEqual(
    expect.objectContaining({ key: 'follow_up', evidence: expect.stringMatching(/^2 measurements/) }),
  );
  const learner = await school.signIn('learner');
  for (const closed of [path, '/tavrel/ai-readiness'])
    expect((await learner('GET', closed)).status).toBe(403);
  school.server.close();
});
