/*
 * Checks that a refused application of a change request shows the server's message within view of
 * the user who pressed the button.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { MyProgramReview } from './api';
import { ReviewContent } from './ReviewContent';

/**
 * The user is the requester and the change is approved, so "Apply after changes" is the one button
 * on the request.
 */
const review: MyProgramReview = {
  teacher: { id: 7, firstname: 'Ana', lastname: 'Abad', program_pool: 'jhs' },
  school_year: { id: 2, year_label: '2026-2027' },
  current_term: 2,
  entries: [],
  preview_entries: [],
  sections: [{ id: 12, grade_level: 7, section_name: 'Sampaguita' }],
  subjects: [],
  rooms: [],
  requests: [
    {
      id: 1,
      status: 'pending',
      is_requester: true,
      can_review: false,
      approved: true,
      proposal: { section_id: 12, day_of_week: 'Monday', time_start: '07:30', time_end: '08:15' },
    },
  ],
};

test('whoever applies an agreed change reads what came of it where they pressed', async () => {
  const refusal = 'Sampaguita already has Science 7 on Monday, 7:30 AM–8:15 AM.';
  // Refuses every post with status 422 and answers other calls with an empty program, so that the
  // page itself can load.
  startTestServer(({ method }) =>
    method === 'post'
      ? { status: 422, data: { message: refusal } }
      : { data: { data: { entries: [], days: [], slots: [] } } },
  );
  const { screen } = await openInWorkspace(
    <ReviewContent review={review} refreshing={false} reload={async () => undefined} error="" />,
    '/settings/profile',
  );
  await screen.getByRole('button', { name: 'Apply after changes' }).click();
  // Being in the document isn't enough: the message has to be visible without scrolling from the
  // button.
  await expect.element(screen.getByText(refusal)).toBeInViewport();
});
