/*
 * Adds, changes, approves and archives the payment notices of a school year. A new notice passes
 * the checks on rights, sections and repeats, is stored as a category with its section rows, and
 * is approved at once if its creator may approve it. announce then reads the stored status and
 * tells either the families or the approvers. A change that asks for something else puts an
 * approved notice back to pending and takes the same path. Rows are written before rights and news
 * are worked out, since both are read from the database.
 */
import { moneyText } from '../../src/payments/money.ts';
import type { Routes } from '../core/api.ts';
import { paymentReaders } from '../core/callers.ts';
import { upToDateBody } from '../core/changes.ts';
import { forbidden, invalid, overtaken, RequestError } from '../core/errors.ts';
import { date, flag, id, ids, listOf, oneOf, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { isNow, removable } from '../core/undoable.ts';
import { idList } from '../directory/reach.ts';
import { paymentAccess, rightsOn } from './access.ts';
import { refuseAskedAlready } from './askedAlready.ts';
import { fitsClaims } from './claimLines.ts';
import { amount, decision } from './fields.ts';
import { type Category, requireCategory, sectionsOfCategories, versionOf } from './ledger.ts';
import {
  noticePath,
  noticeToApprove,
  passOn,
  settlePaymentNews,
  tellApprovers,
  tellFamilies,
} from './news.ts';
import { inYearOf, inYearOfForm } from './schoolYear.ts';
import { paidByPayer } from './storedPayments.ts';

/** What the school asks of its learners and families. */
export const noticeRoutes: Routes = {
  'POST /payments': removable(
    paymentReaders(inYearOfForm((call) => addNotices(call, [readItem(call)]))),
    areArchived,
  ),
  'POST /payments/packages': removable(paymentReaders(inYearOfForm(addPackage)), areArchived),
  'PUT /payments/:id': paymentReaders(inYearOf('notice', changeNotice)),
  'POST /payments/:id/review': paymentReaders(inYearOf('notice', approve)),
  'DELETE /payments/:id': paymentReaders(inYearOf('notice', archive)),
};

/**
 * What the items of a package have in common. It is read from the same body as the items but apart
 * from them, so one due date or section list holds for the whole package.
 */
const shared = {
  section_ids: optional(ids, []),
  description: optional(text(2_000)),
  category_type: oneOf('classroom_project', 'hrpta', 'glpta', 'gpta'),
  subject_id: optional(id),
  due_date: optional(date),
  is_mandatory: optional(flag, false),
};

type Item = {
  title: string;
  /**
   * In hundredths, as the table holds it: 120.00 is 12000. A form sends 120, which is why
   * changeNotice divides the stored amount by 100 before it is read again.
   */
  amount: number;
  is_per_parent: boolean;
  package_title?: string;
  subgroup_title?: string | null;
};

/** An item of a package also bears the names of its package and subgroup, and is changed with them. */
const readItem = ({ body }: Call): Item =>
  readFields(body, { title: text(410), amount, is_per_parent: optional(flag, false) });

/**
 * Each item becomes a notice of its own, with the full name as its title: “Science Fair — Grade 7
 * — Materials”, or “Science Fair — Materials” without a subgroup. The longest is 150 + 100 + 150
 * characters and two separators of 3, so 406. That stays within the 410 that readItem allows when
 * the notice is changed later.
 */
function addPackage(call: Call) {
  const { package_title, items } = readFields(call.body, {
    package_title: text(150),
    items: listOf(
      {
        title: text(150),
        amount,
        is_per_parent: optional(flag, false),
        subgroup_title: optional(text(100)),
      },
      30,
    ),
  });
  if (items.length < 2) throw invalid({ items: ['A package has at least two contributions.'] });
  return addNotices(
    call,
    items.map((item) => ({
      ...item,
      title: [package_title, item.subgroup_title, item.title].filter(Boolean).join(' — '),
      package_title,
    })),
  );
}

/**
 * Stores one notice per item with the same sections, due date and creator. Both adding routes end
 * here, a single notice as a list of one.
 */
function addNotices(call: Call, items: Item[]): { ids: number[]; is_pending: boolean } {
  const { db, viewer, now } = call;
  const access = paymentAccess(call);
  if (access.asksIn.length === 0) throw forbidden();
  const notice = readFields(call.body, shared);
  const sections = sectionsFor(call, notice);
  // The whole list is checked before the first insert, so a repeated item is refused before its
  // package is partly written.
  for (const item of items) refuseAskedAlready(call, { ...item, ...columnsOf(notice, item) }, sections);
  const ids = items.map((item) => {
    // The items of a package get the same created_at, because now is taken from the call. Together
    // with package_title and category_type it is what passOnNotices and announceRest know a
    // package by, so it must not differ between items.
    const category = db.run(
      `INSERT INTO payment_categories (school_id, school_year_id, title, description, category_type, subject_id, amount,
         due_date, is_per_parent, mandatory, package_title, subgroup_title, created_by, created_at)
       VALUES (:school, :year, :title, :description, :category_type, :subject_id, :amount, :due_date, :is_per_parent,
         :mandatory, :package_title, :subgroup_title, :creator, :now)`,
      {
        ...columnsOf(notice, item),
        package_title: item.package_title ?? null,
        subgroup_title: item.subgroup_title ?? null,
        school: viewer.school_id,
        year: viewer.school_year_id,
        creator: viewer.account.id,
        now: now.toISOString(),
      },
    ).id;
    // The sections come first: approveOwn judges the viewer's rights by the sections that are
    // stored for the notice.
    setSections(call, category, sections);
    approveOwn(call, category);
    return category;
  });
  call.event.details = items.map(({ title, amount: each }) => `${title}: ${moneyText(each)}`).join(', ');
  // One announcement stands for the package. Its first item also decides is_pending for the
  // answer.
  const [first = 0] = ids;
  return { ids, is_pending: announce(call, first) !== 'approved' };
}

/**
 * Both adding routes hand this to removable with the ids that addNotices returned. Of a package
 * with three items, two archived ones are not enough.
 */
function areArchived(call: Call, { ids }: { ids: number[] }): boolean {
  return ids.every((id) => isNow('payment_categories', "status = 'archived'")(call, { id }));
}

/** Families learn of what is asked of them; what isn't approved yet is for those who decide on it. */
function announce(call: Call, id: number): string {
  // Read again from the table, as approveOwn may have changed the status since the row was
  // inserted or updated.
  const category = requireCategory(call, id);
  // Earlier news at this notice's path is settled before anyone is told anew.
  settlePaymentNews(call, noticePath(id));
  const sections = sectionsOf(call, category);
  if (category.status === 'approved') tellFamilies(call, category, sections);
  else tellApprovers(call, category, sections);
  return category.status;
}

/** What waits for the adviser's approval waits for the next one. Of a package, one item was announced. */
export function passOnNotices(call: Call, section: number): void {
  // A package makes one group and a notice without a package a group of its own, through its id.
  // MIN picks the lowest item that still waits: of 11, 12 and 13 with 11 approved it is 12, the
  // one that announceRest chooses too.
  const waiting = call.db.all<{ id: number }>(
    `SELECT MIN(c.id) AS id FROM payment_categories c JOIN payment_category_sections p ON p.category_id = c.id
     WHERE p.section_id = ? AND c.status = 'pending' AND c.category_type IN ('classroom_project', 'hrpta')
     GROUP BY COALESCE(c.package_title, c.id), c.category_type, c.created_at`,
    [section],
  );
  for (const { id } of waiting) {
    const category = requireCategory(call, id);
    passOn(call, noticePath(id), noticeToApprove, () =>
      tellApprovers(call, category, sectionsOf(call, category)),
    );
  }
}

/** The news of a package leads to one of its items: with that seen to, the next that waits takes its place. */
function announceRest(call: Call, { package_title, category_type, created_at }: Category): void {
  const { db, viewer } = call;
  // Call this after the status of the item at hand has changed, or that item could be found again.
  // A notice without a package finds nothing, since a comparison with NULL is never true in SQL.
  const next = db.get<{ id: number }>(
    `SELECT id FROM payment_categories WHERE school_id = ? AND package_title = ? AND category_type = ?
       AND created_at = ? AND status = 'pending' ORDER BY id LIMIT 1`,
    [viewer.school_id, package_title, category_type, created_at],
  );
  if (next) announce(call, next.id);
}

type Notice = {
  section_ids: number[];
  description: string | null;
  category_type: string;
  subject_id: number | null;
  due_date: string | null;
  is_mandatory: boolean;
};

/**
 * The values as they are stored. Insert, update and the check for repeats all take them from here,
 * so they agree that a subject counts for a classroom project alone and is dropped for other
 * types.
 */
const columnsOf = (notice: Notice, item: Item) => ({
  title: item.title,
  description: notice.description,
  category_type: notice.category_type,
  subject_id: notice.category_type === 'classroom_project' ? notice.subject_id : null,
  amount: item.amount,
  due_date: notice.due_date,
  is_per_parent: item.is_per_parent,
  mandatory: notice.is_mandatory,
});

/**
 * Replaces the whole list. A gpta notice comes with an empty one and is left without rows here;
 * for the others sectionsFor has removed duplicates, so no pair is inserted twice.
 */
function setSections({ db }: Call, category: number, sections: number[]): void {
  db.run('DELETE FROM payment_category_sections WHERE category_id = ?', [category]);
  for (const section of sections) {
    db.run('INSERT INTO payment_category_sections VALUES (?, ?)', [category, section]);
  }
}

/**
 * The sections that are asked; a teacher without a class of the own asks for the own subject only. One that was asked
 * before stays, closed or with a colleague by now, as its payments do. Of the whole school only the closed ones do.
 */
function sectionsFor(call: Call, notice: Notice, before?: { type: string; asked: Set<number> }): number[] {
  const { db, viewer } = call;
  const access = paymentAccess(call);
  // Sections that were sent along with a gpta notice are ignored, not refused.
  if (notice.category_type === 'gpta') {
    if (!access.isOffice && !access.isTreasurer) {
      throw forbidden('A contribution of the whole school is issued by the office or the GPTA treasurer.');
    }
    return [];
  }
  // For a new notice there is no before, so no closed section gets in. On a change, a closed one
  // counts as own if it was asked already.
  const closed = access.sections.filter(({ id, is_active }) => !is_active && before?.asked.has(id));
  const own = new Set([...access.asksIn, ...closed].map(({ id }) => id));
  // This lets a section stay that the viewer has no right to any more. Not so after gpta: there
  // the whole school was asked, and keeping that would let a change of type reach sections of
  // others.
  const stays = (section: number) => before?.type !== 'gpta' && before?.asked.has(section);
  const sections = [...new Set(notice.section_ids)];
  if (sections.length === 0) throw invalid({ section_ids: ['Select at least one section.'] });
  if (sections.some((section) => !own.has(section) && !stays(section))) {
    throw invalid({ section_ids: ['Choose sections for which you may issue payments.'] });
  }
  // Sections that merely stay are left out of the subject check below, as the viewer may no longer
  // teach there.
  const chosen = sections.filter((section) => own.has(section));
  // One section beyond the viewer's own classes is enough to need a subject. With 3 and 5 chosen
  // and asksForClass holding 3, the subject must be taught in both. If nothing but staying
  // sections is sent, chosen is empty and the check passes.
  const isFree =
    access.isOffice || access.isTreasurer || chosen.every((section) => access.asksForClass.has(section));
  // Without a subject the query compares with NULL and finds no row, so the choice is refused.
  const taught = (section: number) =>
    db.get('SELECT 1 FROM teaching_loads WHERE section_id = ? AND subject_id = ? AND teacher_id = ?', [
      section,
      notice.subject_id,
      viewer.account.teacher_id,
    ]);
  if (!isFree && !chosen.every(taught)) {
    throw invalid({ subject_id: ['Select the subject that you teach in all chosen sections.'] });
  }
  return sections;
}

const sectionsOf = (call: Call, { id: category }: Category) => sectionsOfCategories(call).get(category) ?? [];

const rightsOf = (call: Call, category: Category) =>
  rightsOn(call, paymentAccess(call), category, sectionsOf(call, category));

/**
 * Starts the log entry with the title and the amount as they are before the change. changeNotice
 * adds to this text and archive replaces it.
 */
function requireManaged(call: Call): Category {
  const category = requireCategory(call, pathId(call));
  if (!rightsOf(call, category).can_manage) throw forbidden();
  call.event.details = `${category.title}: ${moneyText(category.amount)}`;
  return category;
}

function changeNotice(call: Call): null {
  const { db } = call;
  const category = requireManaged(call);
  const asked = new Set(sectionsOf(call, category));
  // The stored notice in the shape and units of the form, so that its values can be set beside
  // what was sent. A gpta notice has no chosen sections, hence the empty list.
  const body = upToDateBody(call, {
    ...category,
    amount: category.amount / 100,
    is_mandatory: category.mandatory,
    section_ids: category.category_type === 'gpta' ? [] : [...asked],
  });
  const item = readItem({ ...call, body });
  const notice = readFields(body, shared);
  // Judged against the stored row, so it has to come before the update.
  requireFitting(call, category, { ...item, ...notice });
  const sections = sectionsFor(call, notice, { type: category.category_type, asked });
  if (item.amount !== category.amount) call.event.details += ` → ${moneyText(item.amount)}`;
  // A notice for the whole school leaves nobody out, though sectionsFor returns an empty list for
  // it.
  const kept = notice.category_type === 'gpta' ? asked : new Set(sections);
  const leftOut = [...asked].filter((section) => !kept.has(section));
  const paidThere = `SELECT 1 FROM payments
    WHERE category_id = ? AND archived_at IS NULL AND section_id IN (SELECT value FROM json_each(?))`;
  // With 3 and 5 asked and 5 and 8 sent, 3 is left out. That is refused if a payment of section 3
  // that isn't archived belongs to this notice; otherwise it may go.
  if (db.get(paidThere, [category.id, idList(leftOut)])) {
    throw invalid({ section_ids: ['Payments were recorded already in a section that would be left out.'] });
  }
  const asksFor = columnsOf(notice, item);
  const isRenamed = (['title', 'category_type', 'subject_id'] as const).some(
    (field) => asksFor[field] !== category[field],
  );
  // A new amount, due date or section alone doesn't lead to this check. The row itself is passed
  // along as the notice that is being changed.
  if (isRenamed) refuseAskedAlready(call, { ...category, ...asksFor }, sections, category);
  // package_title, subgroup_title and created_at stay as they are, so a changed item still belongs
  // to its package.
  db.run(
    `UPDATE payment_categories SET title = :title, description = :description, category_type = :category_type,
       subject_id = :subject_id, amount = :amount, due_date = :due_date, is_per_parent = :is_per_parent,
       mandatory = :mandatory WHERE id = :id`,
    { ...asksFor, id: category.id },
  );
  setSections(call, category.id, sections);
  // What was approved is what was asked, of whom.
  const isCharged = item.amount !== category.amount || Number(item.is_per_parent) !== category.is_per_parent;
  // Leaving out a section, or a new title or due date, keeps the approval. From 3 and 5 to 5 alone
  // nothing is asked anew; from 3 and 5 to 5 and 8 it is, for section 8.
  const asksOther =
    isCharged || notice.category_type !== category.category_type || sections.some((one) => !asked.has(one));
  if (category.status === 'approved' && asksOther) {
    db.run(
      "UPDATE payment_categories SET status = 'pending', approved_by = NULL, approved_at = NULL WHERE id = ?",
      [category.id],
    );
    // Whoever may approve gets the approval back at once, and announce then tells the families.
    // For others the notice waits and the approvers are told.
    approveOwn(call, category.id);
    announce(call, category.id);
  }
  return null;
}

const asNewNotice = 'issue a new notice, enter there what each has paid of it, and archive this one.';

/** A wrong amount can be corrected as long as whoever has paid keeps what the receipt says. */
function requireFitting(
  { db }: Call,
  category: Category,
  { amount, is_per_parent, category_type }: Item & Pick<Notice, 'category_type'>,
): void {
  const paid = paidByPayer(db, category);
  const goesToTreasurer = (type: string) => type === 'gpta';
  // Between the other types, such as hrpta and glpta, a change is allowed even after payments.
  if (paid.size > 0 && goesToTreasurer(category_type) !== goesToTreasurer(category.category_type)) {
    const problem = `Payments were recorded already. To change its type, ${asNewNotice}`;
    throw invalid({ category_type: [problem] });
  }
  const isOfOthers = Number(is_per_parent) !== category.is_per_parent;
  if (paid.size > 0 && isOfOthers) {
    const problem = `Payments were recorded already. To change whom it charges, ${asNewNotice}`;
    throw invalid({ is_per_parent: [problem] });
  }
  const isLess = amount < category.amount;
  // The 0 covers a notice that nobody has paid: Math.max of nothing would be -Infinity.
  const most = Math.max(0, ...paid.values());
  // With 200.00 as the highest sum paid, 250.00 may go down to 200.00 but not to 150.00. A raise
  // is let through even if someone has paid more than the new amount.
  if (isLess && amount < most) {
    const payer = is_per_parent ? 'family' : 'learner';
    const problem = `A ${payer} has paid ${moneyText(most)} already. It can’t be less than that.`;
    throw invalid({ amount: [`${problem} To ask for less, ${asNewNotice}`] });
  }
  // A copy with the new terms, as the table still holds the old ones. Waiting receipts are
  // measured against it.
  const changed = { ...category, amount, is_per_parent: Number(is_per_parent) };
  if ((isLess || isOfOthers) && !fitsClaims(db, changed)) {
    const problem =
      'A receipt that waits for its review would be more than what is left to pay. Approve or reject it first.';
    throw invalid({ [isLess ? 'amount' : 'is_per_parent']: [problem] });
  }
}

/** Who may approve a notice needn't do so for what they have entered themselves. */
function approveOwn(call: Call, category: number): void {
  // Needs the row and its sections in the table already. Where the viewer may not approve, the
  // status is left untouched.
  if (rightsOf(call, requireCategory(call, category)).can_approve) setApproved(call, category);
}

function setApproved({ db, viewer, now }: Call, category: number): void {
  db.run("UPDATE payment_categories SET status = 'approved', approved_by = ?, approved_at = ? WHERE id = ?", [
    viewer.account.id,
    now.toISOString(),
    category,
  ]);
}

function approve(call: Call): null {
  const category = requireCategory(call, pathId(call));
  const sent = readFields(call.body, { decision, version: optional(text()) });
  if (sent.decision !== 'approve') {
    throw invalid({ decision: ['A notice that isn’t approved is archived.'] });
  }
  if (category.status === 'approved') throw new RequestError(422, 'This payment notice is already approved.');
  if (!rightsOf(call, category).can_approve) throw forbidden();
  // Without a version in the body this comparison is skipped.
  if (sent.version && sent.version !== versionOf(call, category)) {
    throw overtaken('This notice was changed meanwhile. Look at it again before you approve it.');
  }
  setApproved(call, category.id);
  call.event.details = `${category.title}: ${moneyText(category.amount)}`;
  // The families hear of this item first, then the approvers of the next. With 11 and 12 waiting,
  // approving 11 brings up 12.
  announce(call, category.id);
  announceRest(call, category);
  return null;
}

/** It leaves the lists; what was paid stays on record. Cash that isn't official yet would be lost from sight. */
function archive(call: Call): null {
  const category = requireManaged(call);
  // One payment with any other status is enough to stop the archiving.
  const open = `SELECT 1 FROM payments WHERE category_id = ? AND archived_at IS NULL AND status <> 'official_paid'`;
  if (call.db.get(open, [category.id])) {
    throw new RequestError(
      422,
      'Cash for this notice has not been accepted by the GPTA treasurer yet. Remit it first, then archive the notice.',
    );
  }
  const claimed = `SELECT 1 FROM payment_claim_lines n JOIN payment_claims q ON q.id = n.claim_id
    WHERE n.category_id = ? AND q.status = 'pending'`;
  if (call.db.get(claimed, [category.id])) {
    throw new RequestError(
      422,
      'A receipt for this notice waits for its review. Approve or reject it first, then archive the notice.',
    );
  }
  // Adds up what the payers have paid, 0 if there are none.
  const paid = [...paidByPayer(call.db, category).values()].reduce((sum, part) => sum + part, 0);
  // The log is all that names it from now on.
  call.event.details = `${category.title}: ${moneyText(paid)} paid`;
  call.db.run("UPDATE payment_categories SET status = 'archived' WHERE id = ?", [category.id]);
  settlePaymentNews(call, noticePath(category.id));
  // Comes after the update, so the archived item no longer counts as waiting.
  announceRest(call, category);
  return null;
}
