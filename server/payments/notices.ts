import type { Routes } from '../core/api.ts';
import { forbidden, invalid, RequestError } from '../core/errors.ts';
import { date, flag, id, ids, listOf, oneOf, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { paymentAccess } from './access.ts';
import { amount, decision } from './fields.ts';
import { type Category, requireCategory, sectionsOfCategories } from './ledger.ts';
import { rightsOn } from './workspace.ts';

/** What the school asks of its learners and families. */
export const noticeRoutes: Routes = {
  'POST /payments': (call) => addNotices(call, [readItem(call)]),
  'POST /payments/packages': addPackage,
  'PUT /payments/:id': changeNotice,
  'POST /payments/:id/review': approve,
  'DELETE /payments/:id': archive,
};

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
  amount: number;
  is_per_parent: boolean;
  package_title?: string;
  subgroup_title?: string | null;
};

const readItem = ({ body }: Call): Item =>
  readFields(body, { title: text(200), amount, is_per_parent: optional(flag, false) });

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

function addNotices(call: Call, items: Item[]): { ids: number[] } {
  const { db, viewer, now } = call;
  const access = paymentAccess(call);
  if (access.asksIn.length === 0) throw forbidden();
  const notice = readFields(call.body, shared);
  const sections = sectionsFor(call, notice);
  return {
    ids: items.map((item) => {
      const category = db.run(
        `INSERT INTO payment_categories (school_id, school_year_id, title, description, category_type, subject_id, amount,
           due_date, is_per_parent, mandatory, package_title, subgroup_title, created_by, created_at)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
        [
          viewer.school_id,
          viewer.school_year_id,
          item.title,
          notice.description,
          notice.category_type,
          notice.category_type === 'classroom_project' ? notice.subject_id : null,
          item.amount,
          notice.due_date,
          item.is_per_parent,
          notice.is_mandatory,
          item.package_title ?? null,
          item.subgroup_title ?? null,
          viewer.account.id,
          now.toISOString(),
        ],
      ).id;
      for (const section of sections) {
        db.run('INSERT INTO payment_category_sections VALUES (?, ?)', [category, section]);
      }
      const stored = requireCategory(call, category);
      if (rightsOf(call, stored).can_approve) setApproved(call, category);
      return category;
    }),
  };
}

/** The sections that are asked; a teacher without a class of the own asks for the own subject only. */
function sectionsFor(
  call: Call,
  notice: { category_type: string; section_ids: number[]; subject_id: number | null },
) {
  const { db, viewer } = call;
  const access = paymentAccess(call);
  if (notice.category_type === 'gpta') {
    if (!access.isOffice && !access.isTreasurer) {
      throw forbidden('A contribution of the whole school is issued by the office or the GPTA treasurer.');
    }
    return [];
  }
  const allowed = new Set(access.asksIn.map(({ id }) => id));
  const sections = [...new Set(notice.section_ids)];
  if (sections.length === 0) throw invalid({ section_ids: ['Select at least one section.'] });
  if (sections.some((section) => !allowed.has(section))) {
    throw invalid({ section_ids: ['Choose sections for which you may issue payments.'] });
  }
  const isFree =
    access.isOffice || access.isTreasurer || sections.every((section) => access.advises.has(section));
  const taught = (section: number) =>
    db.get('SELECT 1 FROM teaching_loads WHERE section_id = ? AND subject_id = ? AND teacher_id = ?', [
      section,
      notice.subject_id,
      viewer.account.teacher_id,
    ]);
  if (!isFree && !sections.every(taught)) {
    throw invalid({ subject_id: ['Select the subject that you teach in all chosen sections.'] });
  }
  return sections;
}

function rightsOf(call: Call, category: Category) {
  const sections = sectionsOfCategories(call).get(category.id) ?? [];
  return rightsOn(call, paymentAccess(call), category, sections);
}

function requireManaged(call: Call): Category {
  const category = requireCategory(call, pathId(call));
  if (!rightsOf(call, category).can_manage) throw forbidden();
  return category;
}

function changeNotice(call: Call): null {
  const { db } = call;
  const category = requireManaged(call);
  const item = readItem(call);
  const notice = readFields(call.body, shared);
  const paid = db.get('SELECT 1 FROM payments WHERE category_id = ? AND archived_at IS NULL', [category.id]);
  const isCharged = item.amount !== category.amount || Number(item.is_per_parent) !== category.is_per_parent;
  if (paid && isCharged) {
    throw invalid({
      amount: [
        'Payments were recorded already: archive this notice and issue a new one to change its charge.',
      ],
    });
  }
  const sections = sectionsFor(call, notice);
  db.run(
    `UPDATE payment_categories SET title = ?, description = ?, category_type = ?, subject_id = ?, amount = ?,
       due_date = ?, is_per_parent = ?, mandatory = ? WHERE id = ?`,
    [
      item.title,
      notice.description,
      notice.category_type,
      notice.category_type === 'classroom_project' ? notice.subject_id : null,
      item.amount,
      notice.due_date,
      item.is_per_parent,
      notice.is_mandatory,
      category.id,
    ],
  );
  db.run('DELETE FROM payment_category_sections WHERE category_id = ?', [category.id]);
  for (const section of sections) {
    db.run('INSERT INTO payment_category_sections VALUES (?, ?)', [category.id, section]);
  }
  return null;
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
  if (readFields(call.body, { decision }).decision !== 'approve') {
    throw invalid({ decision: ['A notice that isn’t approved is archived.'] });
  }
  if (category.status === 'approved') throw new RequestError(422, 'This payment notice is already approved.');
  if (!rightsOf(call, category).can_approve) throw forbidden();
  setApproved(call, category.id);
  return null;
}

/** It leaves the lists; what was paid stays on record. */
function archive(call: Call): null {
  const category = requireManaged(call);
  call.db.run("UPDATE payment_categories SET status = 'archived' WHERE id = ?", [category.id]);
  return null;
}
