/*
 * Starts a school server on a database in memory and fills its largest class through the server's
 * own API, so the data passes the same way as a client's. What it returns serves two kinds of
 * measurement: `address` is for a browser, while `get` calls the server's handler directly, with
 * no network in between. The caller has to call `close`.
 */
import { createSchoolServer } from '../../server/app.ts';
import { listen } from '../listen.ts';

const password = 'a demo password 1';

export type School = Awaited<ReturnType<typeof openBenchSchool>>;

type Reply = { data: { [key: string]: unknown } };

/** A school on a Tuesday morning whose largest class has 30 assessments, scored for all 60 learners. */
export async function openBenchSchool(schoolSize: 'small' | 'large') {
  const server = createSchoolServer({
    databasePath: ':memory:',
    demoPassword: password,
    now: '2026-10-06T09:05:00+08:00',
    clientFolder: 'dist',
    schoolSize,
  });
  // The review of learners' check-ins would come up by itself.
  server.db.run('DELETE FROM attendance_requests');

  // The host in the address is never contacted, as the request is handed straight to
  // `server.fetch`. A failed reply throws with its text, so no measurement goes on with a
  // half-filled school.
  async function send(token: string, method: string, path: string, body?: unknown): Promise<Reply['data']> {
    const reply = await server.fetch(
      new Request(`http://school.test/api/v1${path}`, {
        method,
        headers: token ? { Authorization: `Bearer ${token}` } : {},
        body: body ? JSON.stringify(body) : undefined,
      }),
    );
    if (!reply.ok) throw new Error(`${method} ${path}: ${await reply.text()}`);
    return ((await reply.json()) as Reply).data;
  }
  const signIn = async (identifier: string) =>
    String((await send('', 'POST', '/auth/login', { identifier, password })).access_token);

  const teacher = await signIn('teacher');
  const loads = (await send(teacher, 'GET', '/tavrel/loads')).data as {
    id: number;
    section_id: number;
    section: { name: string };
  }[];
  const load = loads.find(({ section }) => section.name === 'Mabini');
  if (!load) throw new Error('The largest class has no record.');
  const record = `/tavrel/class-records/${load.id}`;
  const read = () =>
    send(teacher, 'GET', `${record}?period=2`) as Promise<{
      items: { id: number }[];
      students: { id: number }[];
    }>;
  const quiz = { period: 2, component: 'written_work', title: 'Quiz', highest_possible_score: 20 };
  // The record is read again after each new item, so the loop ends by the server's own count:
  // starting from 4 items it adds 26, and from 30 none.
  for (let { items } = await read(); items.length < 30; { items } = await read()) {
    await send(teacher, 'POST', `${record}/items`, quiz);
  }
  const { items, students } = await read();
  // For 60 learners and 30 items these are 1,800 scores, sent in a single request.
  const scores = students.flatMap((learner) =>
    items.map((item) => ({ student_id: learner.id, grade_item_id: item.id, score: 10 })),
  );
  await send(teacher, 'PUT', `${record}/scores`, { period: 2, scores });

  const { address, close: stopListening } = await listen(server.fetch);
  return {
    address,
    db: server.db,
    password,
    load,
    // The teacher's token is reused, whereas the principal signs in on each call, which would
    // count towards a measured time.
    get: async (who: 'teacher' | 'principal', path: string) =>
      send(who === 'teacher' ? teacher : await signIn(who), 'GET', path),
    teacher,
    close() {
      stopListening();
      server.close();
    },
  };
}
