import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { moneyText } from '../../src/payments/money.ts';
import { presentAccount, standingsOf } from '../app/accounts.ts';
import { type News, notify } from '../app/notify.ts';
import { notifyStaff, settleNotices, worksHere } from '../app/staffNotices.ts';
import { manilaDate } from '../core/clock.ts';
import type { Call } from '../core/request.ts';
import type { Account } from '../core/viewer.ts';
import { idList } from '../directory/reach.ts';
import { isPresentYear, linkInYear } from '../directory/schoolYear.ts';
import {
  approvesAsTreasurer,
  governsPayments,
  isOfClass,
  isTreasurer,
  paymentAccess,
  receivesIn,
} from './access.ts';
import type { Category } from './ledger.ts';
import { membersOf, payerOf } from './members.ts';
import { paidByPayer } from './storedPayments.ts';

// What families, teachers and the treasurer find under their bell. A path names one record, so that its news can be settled.

export const noticePath = (category: number) => `/payments?notice=${category}`;
export const paymentPath = (category: number, payment: number) =>
  `${noticePath(category)}&payment=${payment}`;
export const claimPath = (claim: number | '') => `/payments?submission=${claim}`;
export const remittancePath = (remittance: number) => `/payments?remittance=${remittance}`;

export const noticeToApprove = 'Payment notice to approve';
const receiptToReview = 'Receipt to review';

/** Money of a year that is over is found in that year. */
export function linkTo({ db, viewer }: Call, path: string): string {
  const year = viewer.school_year_id;
  return isPresentYear(db, year) ? path : linkInYear(path, year);
}

/** Somebody has seen to it, whether they were told before the year was over or after. */
export function settlePaymentNews(call: Call, path: string): void {
  for (const told of new Set([path, linkTo(call, path)])) settleNotices(call, told);
}

/** Of a package one line is enough. */
const textOf = ({ title, amount, is_per_parent, package_title }: Category) =>
  package_title ?? `${title}: ${moneyText(amount)} per ${is_per_parent ? 'family' : 'learner'}`;

/** Those who have paid all of it, such as before its amount was corrected. */
function settledLearners(call: Call, category: Category, sections: number[]): number[] {
  const paid = paidByPayer(call.db, category);
  if (paid.size === 0) return [];
  const classes = sections.map((id) => ({ id }));
  return membersOf(call, ['learner_id', 'family'], classes, null)
    .filter((member) => (paid.get(payerOf(member, Boolean(category.is_per_parent))) ?? 0) >= category.amount)
    .map(({ learner_id }) => learner_id);
}

/** Tells the learners of these sections and their parents what is asked of them, unless they have yet to read it. */
export function tellFamilies(call: Call, category: Category, sections: number[]): void {
  const news: News = {
    title: 'School contribution',
    body: textOf(category),
    path: linkTo(call, category.package_title ? '/payments' : noticePath(category.id)),
  };
  const users = call.db.all<{ id: number }>(
    `WITH charged AS (SELECT learner_id FROM stays_now
       WHERE section_id IN (SELECT value FROM json_each(:sections))
         AND learner_id NOT IN (SELECT value FROM json_each(:settled)))
     SELECT u.id FROM users u
     WHERE (u.student_id IN (SELECT learner_id FROM charged) OR u.parent_id IN (
         SELECT parent_id FROM family_links WHERE learner_id IN (SELECT learner_id FROM charged)))
       AND NOT EXISTS (SELECT 1 FROM notifications n
         WHERE n.user_id = u.id AND n.read_at IS NULL AND n.path = :path AND n.body = :body
           -- Last month’s package may have the same name.
           AND n.created_at >= :issued)`,
    {
      issued: category.created_at,
      sections: idList(sections),
      settled: idList(settledLearners(call, category, sections)),
      path: news.path,
      body: news.body,
    },
  );
  notify(call, { users: users.map(({ id }) => id) }, news);
}

/** Tells who may approve a notice: the adviser of the class that it concerns, else the head's office; and the treasurer. */
export function tellApprovers(call: Call, category: Category, sections: number[]): void {
  const path = linkTo(call, noticePath(category.id));
  const news: News = { title: noticeToApprove, body: textOf(category), path, tone: 'warning' };
  const adviser =
    isOfClass(category) &&
    call.db.get<{ id: number }>(
      `SELECT u.id FROM users u WHERE ${worksHere} AND u.teacher_id = (
         SELECT MIN(adviser_id) FROM sections WHERE id IN (SELECT value FROM json_each(?))
         HAVING COUNT(DISTINCT COALESCE(adviser_id, 0)) = 1)`,
      [idList(sections)],
    );
  const treasurers = approvesAsTreasurer({ isTreasurer: true }, category) ? treasurersOf(call) : [];
  notify(call, { user: adviser ? adviser.id : null, users: treasurers }, news);
  if (!adviser) notifyStaff(call, call.viewer.school_id, governsPayments, news);
}

const treasurersOf = (call: Call): number[] =>
  call.db
    .all<Account>(
      `SELECT * FROM users WHERE is_active = 1
         AND (parent_id IN (SELECT person_id FROM officers WHERE position = 'treasurer' AND body = 'gpta')
           OR teacher_id IN (SELECT person_id FROM officers WHERE position = 'treasurer' AND body = 'gpta_faculty'))`,
    )
    .map((account) => presentAccount(call.db, account, call.now))
    .filter((account) => account.is_active && isTreasurer(call, account))
    .map(({ id }) => id);

/**
 * Tells the advisers and designated collectors who may review all of a receipt; without any, the head's office. Whoever
 * has sent it in as a parent is none of them.
 */
export function tellReviewers(
  call: Call,
  claim: number,
  sections: (number | null)[],
  body: string,
  sender = call.viewer.account.id,
): void {
  const { db, viewer } = call;
  const path = linkTo(call, claimPath(claim));
  const news: News = { title: receiptToReview, body, path, tone: 'warning' };
  const users = db
    .all<Account>(
      `SELECT * FROM users u WHERE ${worksHere} AND id <> :sender AND (teacher_id IN (SELECT adviser_id FROM sections WHERE id IN (SELECT value FROM json_each(:sections)))
           OR id IN (SELECT user_id FROM payment_collectors WHERE school_id = :school AND school_year_id = :year))`,
      {
        sections: JSON.stringify(sections),
        school: viewer.school_id,
        year: viewer.school_year_id,
        sender,
      },
    )
    .map((account) => presentAccount(db, account, call.now))
    .filter((account) =>
      standingsOf(account).some((standing) => {
        const asThey = { ...call, viewer: { ...viewer, ...standing, account } };
        return standing.flags.has('view_payments') && receivesIn(paymentAccess(asThey), sections);
      }),
    )
    .map(({ id }) => id);
  if (users.length > 0) notify(call, { users }, news);
  else notifyStaff(call, viewer.school_id, governsPayments, news);
}

/**
 * Lets `tell` ask those who may see to it now about what waits under that path and title. Whoever was asked before keeps the
 * former notice in place of a new one, and loses it if someone else is to see to it.
 */
export function passOn(call: Call, path: string, title: string, tell: () => void): void {
  const { db } = call;
  const told = `path = :path AND tone = 'warning' AND title = :title`;
  const last = db.get<{ id: number }>('SELECT MAX(id) AS id FROM notifications')?.id ?? 0;
  tell();
  const values = { path: linkTo(call, path), title, last };
  db.run(
    `DELETE FROM notifications WHERE ${told} AND id <= :last
       AND user_id NOT IN (SELECT user_id FROM notifications WHERE ${told} AND id > :last)`,
    values,
  );
  db.run(
    `DELETE FROM notifications AS n WHERE ${told} AND id > :last
       AND EXISTS (SELECT 1 FROM notifications WHERE ${told} AND id <= :last AND user_id = n.user_id)`,
    values,
  );
}

type Waiting = { id: number; number: string; total: number; sender: number; sections: string };

/**
 * With a learner who changes class, or with the whole class, the receipts that wait go to another adviser; those of a
 * learner who is in no class now, to the office.
 */
export function passOnReceipts(call: Call, section: number | null, learner: number | null = null): void {
  const waiting = call.db.all<Waiting>(
    `SELECT c.id, c.system_receipt_number AS number, c.total, c.submitted_by AS sender,
       json_group_array(p.section_id) AS sections
     FROM payment_claims c JOIN payment_claim_lines n ON n.claim_id = c.id
     LEFT JOIN class_places p ON p.learner_id = n.learner_id AND p.school_year_id = c.school_year_id
     WHERE c.status = 'pending' AND c.school_year_id = :year
       AND (:learner IS NULL OR c.id IN (SELECT claim_id FROM payment_claim_lines WHERE learner_id = :learner))
     GROUP BY c.id HAVING SUM(p.section_id IS :section AND n.learner_id = COALESCE(:learner, n.learner_id)) > 0`,
    { year: call.viewer.school_year_id, section, learner },
  );
  for (const { id, number, total, sender, sections } of waiting) {
    const body = `${number} · ${moneyText(total)}`;
    passOn(call, claimPath(id), receiptToReview, () =>
      tellReviewers(call, id, JSON.parse(sections), body, sender),
    );
  }
  if (learner) tellNextReceiver(call, learner);
}

type Coming = { id: number; number: string; total: number; section: string; first: string; user: number };

/** With a move that is entered already, a receipt goes to the next adviser, unless somebody reviews it before. */
export function tellNextReceiver(call: Call, learner: number): void {
  const coming = call.db.all<Coming>(
    `SELECT c.id, c.system_receipt_number AS number, c.total, s.section_name AS section, e.enrolled_on AS first, u.id AS user
     FROM enrollments e JOIN sections s ON s.id = e.section_id
     JOIN payment_claims c ON c.school_year_id = e.school_year_id AND c.status = 'pending'
     JOIN users u ON u.teacher_id = s.adviser_id AND u.id <> c.submitted_by
     WHERE e.learner_id = :learner AND e.is_active = 1 AND e.enrolled_on > :today
       -- The office reviews what is for several classes.
       AND (SELECT json_group_array(DISTINCT learner_id) FROM payment_claim_lines WHERE claim_id = c.id) = json_array(:learner)
       AND NOT EXISTS (SELECT 1 FROM notifications n
         WHERE n.user_id = u.id AND n.read_at IS NULL AND n.path = :path || c.id)`,
    { learner, today: manilaDate(call.now), path: claimPath('') },
  );
  for (const { id, number, total, section, first, user } of coming) {
    const body = `${number} · ${moneyText(total)} · ${section}, from ${dateLabel(first)} on`;
    notify(call, { user }, { title: receiptToReview, body, path: claimPath(id), tone: 'warning' });
  }
}

const withoutTreasurer =
  'Nobody with an account is treasurer of the parents’ association. Choose one in “PTA Management”, under “Meetings and officers”.';

/** Tells the treasurers that cash is on its way to them; of what they hand over themselves, or without any, the head's office. */
export function tellTreasurer(
  call: Call,
  { id, remitted_by }: { id: number; remitted_by: number },
  body: string,
): void {
  const path = linkTo(call, remittancePath(id));
  const news: News = { title: 'Cash to accept', body, path, tone: 'warning' };
  const treasurers = treasurersOf(call);
  notify(call, { users: treasurers.filter((treasurer) => treasurer !== remitted_by) }, news);
  const forOffice =
    treasurers.length === 0
      ? { ...news, title: 'Cash waits for a treasurer', body: `${body}. ${withoutTreasurer}` }
      : treasurers.includes(remitted_by) && news;
  if (forOffice) notifyStaff(call, call.viewer.school_id, governsPayments, forOffice);
}
