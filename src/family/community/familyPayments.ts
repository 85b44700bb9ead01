/*
 * Works out what is due and what has come in for each link between a parent and a learner.
 * Approved notices are first indexed by payer, a household or a single learner, and each link then
 * looks up its own payer in that index. Parents of one learner therefore repeat the same dues, and
 * so do siblings' rows for a family contribution. Sums across rows have to go through
 * collectibleOf, which counts each due once for its payer.
 */
import { type Centavos, centavosOf } from '@/payments/money';
import type {
  PaymentCollection,
  PaymentLearner,
  PaymentNotice,
  PaymentParentLink,
  PaymentsWorkspace,
} from '@/payments/records';

export type PaymentMark = 'none' | 'paid' | 'partial' | 'unpaid';

/** What a family owes for one contribution; all sums are centavos. */
export type FamilyDue = {
  id: number;
  title: string;
  package_title?: string | null;
  subgroup_title?: string | null;
  basis: 'family' | 'learner';
  amount: Centavos;
  /**
   * Everything collected, including what isn't official yet; the balance is taken from this sum.
   */
  recorded: Centavos;
  /**
   * The part of the recorded sum that decides whether something is paid.
   */
  official: Centavos;
  balance: Centavos;
};

/** How a parent stands with the payments for one learner. */
export type FamilyPaymentStatusRow = PaymentParentLink & {
  student_name: string;
  student: PaymentLearner | null;
  household_kind: 'parents' | 'single_parent' | 'guardian' | 'unlinked';
  household_key: string;
  dues: FamilyDue[];
  expected: Centavos;
  recorded: Centavos;
  official: Centavos;
  /**
   * Taken from the row's sums, not added up from the dues, so what is paid beyond one due lowers
   * the rest.
   */
  balance: Centavos;
  status: PaymentMark;
};

type Paid = { recorded: Centavos; official: Centavos };

/**
 * Adds up the collections by payer. The keys that payerOf gives must be built like those used for
 * the lookup in familyPaymentStatus, or the money isn't found.
 */
function paidBy(collections: readonly PaymentCollection[], payerOf: (one: PaymentCollection) => string) {
  const paid = new Map<string, Paid>();
  for (const collection of collections) {
    const payer = payerOf(collection);
    const { recorded, official } = paid.get(payer) ?? { recorded: 0, official: 0 };
    const amount = centavosOf(collection.amount);
    // A collection without a payment status counts as official.
    const isOfficial = (collection.payment_status ?? 'official_paid') === 'official_paid';
    paid.set(payer, { recorded: recorded + amount, official: official + (isOfficial ? amount : 0) });
  }
  return paid;
}

/**
 * A learner without a household key, or with an empty one, forms a household alone: learner 3
 * becomes "student:3", which can't be mistaken for a plain learner id.
 */
const householdOf = ({ household_key, student_id }: { household_key?: string | null; student_id: number }) =>
  household_key || `student:${student_id}`;

/** The part of a package's item that names it where its package stands beside it. */
export const itemTitle = ({
  title,
  package_title,
}: Pick<PaymentNotice, 'title' | 'package_title'>): string =>
  package_title ? (title.split(' — ').at(-1) ?? title) : title;

/**
 * Paid needs the official sum. With 50000 expected and recorded but 0 official, the mark is
 * partial although the balance is 0.
 */
export const markOf = (expected: Centavos, { recorded, official }: Paid): PaymentMark => {
  // This comes first, since with nothing expected an official sum of 0 would already pass as paid.
  if (expected <= 0) return 'none';
  if (official >= expected) return 'paid';
  return recorded > 0 ? 'partial' : 'unpaid';
};

/** One row for each parent and learner, with what is due for the learner and what has come in. */
export function familyPaymentStatus({
  categories,
  parents,
  students,
}: Pick<PaymentsWorkspace, 'categories' | 'parents' | 'students'>): FamilyPaymentStatusRow[] {
  // Ids are turned into numbers here and at each lookup, because a Map or Set doesn't match '7'
  // with 7.
  const learners = new Map(students.map((student) => [Number(student.id), student]));
  const notices = categories
    .filter(({ status }) => status === 'approved')
    .map((notice) => ({
      notice,
      sections: new Set(notice.section_ids?.map(Number)),
      paid: paidBy(notice.collections ?? [], (one) =>
        notice.is_per_parent ? householdOf(one) : String(one.student_id),
      ),
    }));
  return parents.map((link) => {
    const student = learners.get(Number(link.student_id)) ?? null;
    // The key comes from the learner's record and overrides whatever the link carries. Without a
    // learner it falls back to the link's student_id.
    const household_key = householdOf({ ...link, household_key: student?.household_key });
    const dues = notices.flatMap(({ notice, sections, paid }): FamilyDue[] => {
      // A notice asks only the sections it lists; one without section_ids asks nobody. An unknown
      // learner has no dues, and the row ends up as none.
      if (!student || !sections.has(Number(student.section_id))) return [];
      const payer = notice.is_per_parent ? household_key : String(link.student_id);
      const { recorded, official } = paid.get(payer) ?? { recorded: 0, official: 0 };
      const amount = centavosOf(notice.amount);
      return [
        {
          id: notice.id,
          title: itemTitle(notice),
          package_title: notice.package_title,
          subgroup_title: notice.subgroup_title,
          basis: notice.is_per_parent ? 'family' : 'learner',
          amount,
          recorded,
          official,
          balance: Math.max(0, amount - recorded),
        },
      ];
    });
    const total = (name: 'amount' | 'recorded' | 'official') => dues.reduce((sum, due) => sum + due[name], 0);
    const expected = total('amount');
    const sums = { recorded: total('recorded'), official: total('official') };
    return {
      ...link,
      student_name: student?.name ?? `Learner ${link.student_id}`,
      student,
      household_kind: student?.household_kind ?? 'unlinked',
      household_key,
      dues,
      expected,
      ...sums,
      balance: Math.max(0, expected - sums.recorded),
      status: markOf(expected, sums),
    };
  });
}

export type FamilyGroup = 'all' | 'single_parent' | 'guardian';

/**
 * Guardians are found by the household's kind or by the mark on the link itself, so a guardian
 * within another kind of household is included too.
 */
export const isInGroup =
  (group: FamilyGroup) =>
  ({ household_kind, is_guardian }: FamilyPaymentStatusRow): boolean =>
    group === 'all' || household_kind === group || (group === 'guardian' && Boolean(is_guardian));

/** What a group is asked for: of a household once for what it owes together, of each learner for the rest. */
export function collectibleOf(rows: readonly FamilyPaymentStatusRow[]): Centavos {
  // The key joins the notice with its payer. A family due of 500 that stands in three rows of
  // household h1 is set three times under one key and counted once.
  const counted = new Map<string, Centavos>();
  for (const { dues, household_key, student_id } of rows) {
    for (const { id, basis, amount } of dues) {
      counted.set(`${id} ${basis === 'family' ? household_key : student_id}`, amount);
    }
  }
  return [...counted.values()].reduce((sum, amount) => sum + amount, 0);
}
