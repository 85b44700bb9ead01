import { type News, notify } from '../app/notify.ts';
import { notifyStaff, settleNotices, worksHere } from '../app/staffNotices.ts';
import { deskKeepers, lenders } from '../core/callers.ts';
import type { Call } from '../core/request.ts';
import type { Standing } from '../core/viewer.ts';
import { isWithinScope } from '../directory/reach.ts';
import { isKeptBy } from './custody.ts';
import { fromRequests, itemsSummary, requestBorrower, requestPath, stages } from './requestRows.ts';
import { clockTime } from './times.ts';

type Asked = {
  who: string;
  what: string;
  place: string | null;
  learner: number | null;
  user: number | null;
  section: number | null;
};

function read({ db }: Call, request: number): Asked {
  const asked = db.get<Asked>(
    `SELECT ${requestBorrower} AS who, ${itemsSummary} AS what, l.name AS place, r.borrower_learner_id AS learner,
       r.borrower_user_id AS user, r.section_id AS section ${fromRequests} WHERE r.id = ?`,
    [request],
  );
  return asked as Asked;
}

const thingAndPlace = ({ what, place }: Asked): string => [what, place].filter(Boolean).join(', ');

/** Tells the borrower what became of a request. */
export function tellBorrower(call: Call, request: number, title: string, more?: string | null): void {
  const asked = read(call, request);
  const body = [thingAndPlace(asked), more].filter(Boolean).join('. ');
  notify(call, asked, { title, body, path: requestPath(request) });
}

export function tellOfLoan(call: Call, request: number, due: string): void {
  const asked = read(call, request);
  notify(call, asked, {
    title: `You have borrowed: ${asked.what}`,
    body: `${bringBack(asked.place)} by ${clockTime(due)}.`,
    path: requestPath(request),
  });
}

export const bringBack = (place: string | null | undefined): string =>
  `Bring it back${place ? ` to ${place}` : ''}`;

/** What waits at each desk, and the address that opens it there; the number of the request follows. */
const desks = {
  requests: {
    title: 'A learner asks for an item',
    path: '/borrowing/requests?transaction=',
    waits: stages.pending,
  },
  returns: {
    title: 'A learner brings an item back',
    path: '/borrowing/returns?view=records&status=pending&q=%23',
    waits: stages.pending_return,
  },
} as const;

/** In SQL: whether the account `u` is of the staff of the school, and whether it keeps what is asked for, or its place. */
const isOfStaff = `(u.school_id = :school AND ${worksHere})`;
const keepsItemsOf = (request: string) => `(${isOfStaff} AND EXISTS (SELECT 1 FROM borrowing_request_items q
  JOIN inventory_items i ON i.id = q.item_id WHERE q.request_id = ${request} AND ${isKeptBy('u.id')}))`;

/** Those who keep the thing or its place; where nobody does, those who lend. */
export function tellCustodians(
  call: Call,
  request: number,
  desk: keyof typeof desks,
  title: string = desks[desk].title,
): void {
  const { db, viewer } = call;
  const asked = read(call, request);
  const news: News = {
    title,
    body: `${asked.who}: ${thingAndPlace(asked)}`,
    path: desks[desk].path + request,
    tone: 'warning',
  };
  const custodians = db.all<{ id: number }>(`SELECT u.id FROM users u WHERE ${keepsItemsOf(':request')}`, {
    school: viewer.school_id,
    request,
  });
  if (custodians.length > 0) notify(call, { users: custodians.map(({ id }) => id) }, news);
  else {
    const lends = (standing: Standing) =>
      lenders.include(standing) && isWithinScope(db, standing, asked.section);
    notifyStaff(call, viewer.school_id, lends, news);
  }
}

/** One of them has seen to it. */
export const settleDesk = (call: Call, request: number, desk: keyof typeof desks): void =>
  settleNotices(call, desks[desk].path + request);

/** What waits for a custodian who has left, or has handed over, goes to whoever sees to it now. */
export function passOnDesks(call: Call): void {
  const { db, viewer } = call;
  if (!deskKeepers.include(viewer)) return;
  for (const desk of ['requests', 'returns'] as const) {
    const { path, waits } = desks[desk];
    const waiting = db.all<{ id: number; user: number; title: string }>(
      `SELECT r.id, u.id AS user, n.title, MAX(n.id) FROM borrowing_requests r JOIN users u ON u.id = r.custodian_user_id
       JOIN notifications n ON n.user_id = u.id AND n.path = :path || r.id
       WHERE r.school_id = :school AND ${waits} AND NOT ${keepsItemsOf('r.id')}
         AND (NOT ${isOfStaff} OR EXISTS (SELECT 1 FROM users u WHERE ${keepsItemsOf('r.id')}))
       GROUP BY r.id`,
      { school: viewer.school_id, path },
    );
    for (const { id, user, title } of waiting) {
      settleDesk(call, id, desk);
      db.run('DELETE FROM notifications WHERE user_id = ? AND path = ?', [user, path + id]);
      tellCustodians(call, id, desk, title);
    }
  }
}
