/*
 * Shows the sync status chip alone on a page, fed by sample writes and a test server. The queue is
 * filled before the first render, so the chip finds it there when it mounts.
 */
import { createRoot } from 'react-dom/client';
import { MemoryRouter } from 'react-router';
import '@/app/ui/styles/index.css';
import { setAuthToken } from '@/app/http/apiClient';
import { AuthContext } from '@/app/session/useAuth';
import { SyncStatusChip } from './SyncStatusChip';
import { buildOfflineOperation } from './operations';
import { startTestServer } from './testServer';
import { changeOfflineWorkspace } from './workspace';
setAuthToken('x');
// Each put fails like a lost connection, so no sample write can arrive and leave the queue.
startTestServer(({ method }) => method === 'put' ? 'unreachable' : {});
// Without a query string the page holds one failed write and two as newly built; with one, such as
// `?empty`, it holds none.
await changeOfflineWorkspace((w) => {
  const op = (description: string, more = {}) => ({ ...buildOfflineOperation({ actorId: 5, method: 'put', endpoint: '/tavrel/class-records/1/scores', description }), ...more });
  w.operations = location.search ? [] : [
    op('Attendance · Grade 7 Rizal · 2026-01-12', { status: 'failed', attempts: 1, last_error: 'This learner is outside the attendance window of the section.' }),
    op('Class record · Mathematics 8 · Mabini · Term 2 scores'), op('Attendance · Grade 9 Luna · 2026-01-12')];
});
createRoot(document.getElementById('root') as HTMLElement).render(
  <MemoryRouter><AuthContext value={{ user: { id: 5 }, authenticated: true } as never}>
    <div style={{ padding: 12, background: 'var(--color-surface)' }}><SyncStatusChip /></div></AuthContext></MemoryRouter>);
