/*
 * Opens the room and subject pages at addresses that name a record and expects its dialog. The
 * server answers the two lists, while requests with "/1" in their address never settle, so the
 * dialog must open from the list alone.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { RoomsPage } from '../rooms/RoomsPage';
import { SubjectsPage } from '../subjects/SubjectsPage';

/**
 * The index serves as the id, so "Room 12" has id 1. Its link names the room by text.
 */
const rooms = ['Room 1', 'Room 12'].map((room_name, id) => ({ id, room_name }));
/**
 * "Science 8" has id 1, which is what its link asks for.
 */
const subjects = ['Science 7', 'Science 8'].map((name, id) => ({ id, name, code: `SCI${id}` }));

test.each([
  ['room', '/rooms?room=Room%2012', <RoomsPage key="rooms" />, 'Room 12'],
  [
    'subject',
    '/curriculum/matatag?subject=1',
    <SubjectsPage key="subjects" curriculum="MATATAG" />,
    'Science 8',
  ],
])('the link of a class program opens its %s', async (_, address, page, name) => {
  startTestServer(({ url }) => {
    if (url === '/tavrel/rooms') return { data: { data: { data: rooms, summary: {} } } };
    if (url === '/tavrel/subjects') return { data: { data: { data: subjects, summary: {} } } };
    // What belongs to the record may come later.
    return url.includes('/1') ? new Promise(() => {}) : { data: { data: {} } };
  });
  const { screen } = await openInWorkspace(page, address);
  await expect.element(screen.getByRole('dialog', { name })).toBeVisible();
});
