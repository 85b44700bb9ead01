/*
 * Builds the payments page of one reader, or only its notices when a summary is asked for. The
 * reader's access gives the sections, the filters of the query narrow them, and the learners and
 * payments are then loaded for what remains. `noticesOf` joins these into figures in both cases;
 * the full page also hands it a callback that turns each payment into what this reader may see of
 * it. Lists for managing collectors are filled only for those who govern payments.
 */
import type { PaymentNotice, PaymentsWorkspace } from '../../src/payments/records.ts';
import { flag, id, optional, readFields, wholeNumber } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { idList, listedName, type SectionRow } from '../directory/reach.ts';
import { governsPayments, paymentAccess } from './access.ts';
import { candidatesOf, collectorsOf } from './collectors.ts';
import { learnersAround } from './ledger.ts';
import {
  householdKinds,
  learnerOf,
  memberColumns,
  membersOf,
  type Payer,
  parentsOf,
  payerColumns,
} from './members.ts';
import { noticesOf } from './noticeFigures.ts';
import {
  collectionOf,
  paidColumns,
  paymentColumns,
  type StoredPayment,
  storedPayments,
} from './storedPayments.ts';

/** Families see what they owe themselves, the staff what their classes have paid. */
export function paymentsWorkspace(call: Call): PaymentsWorkspace | { categories: PaymentNotice[] } {
  const { viewer, query } = call;
  const asked = readFields(query, {
    summary: optional(flag, false),
    grade_level: optional(wholeNumber(7, 12)),
    section_id: optional(id),
  });
  // The start page asks for everyone; whoever has no payments has no notices either.
  if (asked.summary && !viewer.flags.has('view_payments')) return { categories: [] };
  const access = paymentAccess(call);
  // A filter that wasn't given lets everything pass, and two given filters must both hold. The
  // filter starts from the sections of the reader's access, so asking for the id of some other
  // class gives an empty list and not that class.
  const shown = access.sections.filter(
    ({ id, grade_level }) =>
      (!asked.grade_level || grade_level === asked.grade_level) &&
      (!asked.section_id || id === asked.section_id),
  );
  if (asked.summary) {
    // The summary needs sums alone, so it reads the short column lists and passes no callback for
    // single payments.
    const payers = membersOf(call, payerColumns, shown, access.learners);
    const payments = paymentsOf(call, paidColumns, payers, access.isFamily ? [] : shown);
    return { categories: noticesOf(call, access, shown, payers, payments) };
  }
  const everyone = membersOf(call, memberColumns, shown, access.learners);
  // Learners who have left still count in the notices, which are worked out from `everyone`,
  // together with what they have paid. The lists of students and parents and the family figures
  // take only those who remain.
  const members = everyone.filter(({ has_left }) => !has_left);
  // A family passes no sections here. With them, the condition on `section_id` would also fetch
  // what the classmates have paid.
  const payments = paymentsOf(call, paymentColumns, everyone, access.isFamily ? [] : shown);
  const categories = noticesOf(call, access, shown, everyone, payments, (payment, reader) =>
    collectionOf(call, payment, { isFamily: access.isFamily, ...reader }),
  );
  const households = householdKinds(members);
  const manages = governsPayments(viewer);
  return {
    sections: access.sections.map((section) => ({
      ...sectionOf(section),
      ...(!access.isFamily && !access.collectsIn.has(section.id) && { is_only_read: true }),
    })),
    shown_section_ids: shown.map((section) => section.id),
    categories,
    students: members.map((member) => learnerOf(member, households)),
    parents: parentsOf(call, members),
    creator_sections: access.asksIn.map(sectionOf),
    creator_subjects: subjectsOf(call),
    designated_collector_ids: manages ? collectorsOf(call) : [],
    collector_candidates: manages ? candidatesOf(call) : [],
    family_stats: {
      families: households.size,
      single_parent_families: [...households.values()].filter((kind) => kind === 'single_parent').length,
      students_with_guardian: members.filter(({ kinds }) => kinds?.includes('guardian')).length,
    },
    can_create: access.asksIn.length > 0,
    can_manage_collectors: manages,
    can_filter_scope: !access.isFamily && access.sections.length > 1,
    is_family: access.isFamily,
  };
}

const sectionOf = (section: SectionRow) => ({
  id: section.id,
  name: listedName(section),
  grade_level: section.grade_level,
  base_name: section.base_name,
});

/**
 * What was paid for these learners and for their brothers and sisters in other classes, in these sections by learners
 * who have moved since, and the cash that the reader holds.
 */
function paymentsOf<Column extends keyof StoredPayment>(
  { db, viewer }: Call,
  columns: Column[],
  members: Payer[],
  sections: SectionRow[],
): Pick<StoredPayment, Column>[] {
  // The three alternatives may overlap, but a payment comes back once because they are conditions
  // on one row and not joined lists. `storedPayments` puts them in parentheses, so archived
  // payments stay out of all three. Learners without a family add nothing to `:families`, and the
  // set keeps a family with several learners from being listed twice.
  return storedPayments(
    db,
    columns,
    `p.learner_id IN (SELECT value FROM json_each(:learners)
       UNION ${learnersAround('SELECT value FROM json_each(:families)')})
     OR p.section_id IN (SELECT value FROM json_each(:sections))
     OR p.id IN (SELECT id FROM payments WHERE custody = 'teacher_held' AND collected_by = :viewer)`,
    {
      learners: idList(members.map(({ learner_id }) => learner_id)),
      families: idList([...new Set(members.flatMap(({ family }) => family ?? []))]),
      sections: idList(sections.map(({ id }) => id)),
      viewer: viewer.account.id,
    },
  );
}

function subjectsOf({ db, viewer }: Call): PaymentsWorkspace['creator_subjects'] {
  // Subjects are offered only to someone with a teacher's record who is looking as staff. Others
  // get an empty list without a query.
  if (!viewer.account.teacher_id || viewer.viewerMode !== 'staff') return [];
  // A teacher may have the same subject in several sections, and DISTINCT makes it one choice. The
  // join to sections keeps the loads of other school years out.
  return db.all(
    `SELECT DISTINCT b.id, b.code, b.name FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id
     JOIN sections s ON s.id = l.section_id WHERE l.teacher_id = ? AND s.school_year_id = ? ORDER BY b.name`,
    [viewer.account.teacher_id, viewer.school_year_id],
  );
}
