import { notify } from '../app/notify.ts';
import type { Call } from '../core/request.ts';
import { itemsSummary, requestPath } from './requestRows.ts';
import { clockTime } from './times.ts';

type Asked = { what: string; place: string | null; learner: number | null; user: number | null };

function read({ db }: Call, request: number): Asked {
  const asked = db.get<Asked>(
    `SELECT ${itemsSummary} AS what, l.name AS place, r.borrower_learner_id AS learner, r.borrower_user_id AS user
     FROM borrowing_requests r LEFT JOIN inventory_locations l ON l.id = r.location_id WHERE r.id = ?`,
    [request],
  );
  return asked as Asked;
}

const thingAndPlace = ({ what, place }: Asked): string => [what, place].filter(Boolean).join(', ');

/** What is asked for, and where it is kept. */
export const aboutRequest = (call: Call, request: number): string => thingAndPlace(read(call, request));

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
