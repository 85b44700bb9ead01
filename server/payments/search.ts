/*
 * Answers a search over payments in two steps. The notices that the reader's access opens come
 * first, and their ids then limit the query for payments, so the SQL decides only what may be
 * seen. The text is compared afterwards in memory, with the `matches` that the caller hands in.
 * Both kinds end up as entries of the same shape, notices before payments.
 */
import type { SearchResult } from '../../src/app/search/api.ts';
import { moneyText } from '../../src/payments/money.ts';
import { manyRows } from '../core/manyRows.ts';
import type { Call } from '../core/request.ts';
import { idList } from '../directory/reach.ts';
import { paymentAccess } from './access.ts';
import { sectionsOfCategories } from './ledger.ts';
import { noticePath, paymentPath } from './news.ts';
import { visibleCategories } from './noticeFigures.ts';

type Found = {
  id: number;
  category_id: number;
  payer: string;
  amount: number;
  receipt: string | null;
  reference: string | null;
};

/**
 * Of what the reader's payments page shows: the notices by their title, and payments by their number or by payer and
 * title together. A name alone means the person, a title alone the notice.
 */
export function findPayments(call: Call, matches: (...texts: (string | null)[]) => boolean): SearchResult[] {
  const { db, viewer } = call;
  if (!viewer.flags.has('view_payments')) return [];
  const access = paymentAccess(call);
  const notices = visibleCategories(call, access, access.sections, sectionsOfCategories(call));
  // The keys limit the query below to these notices, and the values name the notice of each
  // payment without another join.
  const titles = new Map(notices.map(({ id, title }) => [id, title]));
  // When `access.learners` is null, `:own` stays null and the last condition lets every learner of
  // the sections through. An empty list is truthy, so it still becomes a limit and lets nobody
  // through.
  const payments = manyRows<Found>(
    db,
    ['id', 'category_id', 'payer', 'amount', 'receipt', 'reference'],
    `SELECT p.id, p.category_id, l.list_name AS payer, p.amount, p.receipt,
       p.reference
     FROM payments p JOIN learners l ON l.id = p.learner_id
     WHERE p.archived_at IS NULL AND p.category_id IN (SELECT value FROM json_each(:notices))
       AND (p.section_id IN (SELECT value FROM json_each(:sections)) OR p.learner_id IN (
         SELECT learner_id FROM class_places WHERE section_id IN (SELECT value FROM json_each(:sections))))
       AND (:own IS NULL OR p.learner_id IN (SELECT value FROM json_each(:own)))
     ORDER BY p.paid_on DESC, p.id DESC`,
    {
      notices: idList([...titles.keys()]),
      sections: idList(access.sections.map(({ id }) => id)),
      own: access.learners && idList(access.learners),
    },
  );
  return [
    ...notices
      .filter(({ title }) => matches(title))
      .map(({ id, title, amount }) => ({
        type: 'payment',
        id,
        title,
        subtitle: moneyText(amount),
        path: noticePath(id),
      })),
    ...payments.flatMap(({ id, category_id, payer, amount, receipt, reference }) => {
      const title = titles.get(category_id) ?? '';
      // Families don't see the number that the office has noted.
      const numbers = [receipt, access.isFamily ? null : reference];
      // A payment whose payer or title matches alone is left out, since that search means the
      // person or the notice. If `matches` wants each word in one of its texts, "Reyes uniform"
      // fits neither "Reyes, Ana" nor "School uniform" alone, but does fit both together, so the
      // payment is listed.
      if (matches(payer) || matches(title) || !matches(payer, title, ...numbers)) return [];
      return {
        type: 'payment',
        id,
        title,
        subtitle: [payer, moneyText(amount), receipt].filter(Boolean).join(' · '),
        path: paymentPath(category_id, id),
      };
    }),
  ];
}
