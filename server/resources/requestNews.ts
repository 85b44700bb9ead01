import { type News, notify } from '../app/notify.ts';
import { notifyStaff, settleNotices, worksHere } from '../app/staffNotices.ts';
import { lenders } from '../core/callers.ts';
import type { Call } from '../core/request.ts';
import type { Standing } from '../core/viewer.ts';
import { isWithinScope } from '../directory/reach.ts';
import { isKeptBy } from './custody.ts';
import { fromRequests, itemsSummary, requestBorrower, requestPath } from './requestRows.ts';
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

/** What waits at each desk, and the address that opens it there. */
const desks = {
  requests: {
    title: 'A learner asks for an item',
    path: (id: number) => `/borrowing/requests?transaction=${id}`,
  },
  returns: {
    title: 'A learner brings an item back',
    path: (id: number) => `/borrowing/returns?view=records&status=pending&q=%23${id}`,
  },
} as const;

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
    path: desks[desk].path(request),
    tone: 'warning',
  };
  const custodians = db.all<{ id: number }>(
    `SELECT u.id FROM users u WHERE u.school_id = :school AND ${worksHere} AND EXISTS (SELECT 1 FROM borrowing_request_items q JOIN inventory_items i ON i.id = q.item_id
         WHERE q.request_id = :request AND ${isKeptBy('u.id')})`,
    { school: viewer.school_id, request },
  );
  if (custodians.length > 0) notify(call, { users: custodians.map(({ id }) => id) }, news);
  else {
    const lends = (standing: Standing) =>
      lenders.include(standing) && isWithinScope(db, standing, asked.section);
    notifyStaff(call, viewer.school_id, lends, news);
  }
}

/** One of them has seen to it. */
export const settleDesk = (call: Call, request: number, desk: keyof typeof desks): void =>
  settleNotices(call, desks[desk].path(request));
