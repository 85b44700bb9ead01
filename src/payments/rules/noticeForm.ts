/*
 * Moves notices between stored records, form values and the bodies that are sent. A stored notice
 * becomes form values in formOf, and bodyOf makes the body from those; isAskedAlready puts stored
 * notices through both, so that the two sides of its comparison are normalised alike. Package rows
 * live apart in a PackageDraft, and packageBody joins them with the shared fields of the form or
 * returns the problem to show. Amounts stay text in the form and are read as centavos for totals
 * and checks.
 */
import { plainText } from '@/app/textSearch';
import type { NoticeBody, PackageBody, PackageItem } from '../api';
import { centavosOf, sumOf } from '../money';
import type { PaymentNotice } from '../records';
import { itemTitle } from './labels';

/** One form for a new notice and a changed one. */
export type NoticeForm = Omit<NoticeBody, 'school_year_id'>;
export const emptyNotice: NoticeForm = {
  section_ids: [],
  title: '',
  description: '',
  category_type: 'classroom_project',
  subject_id: '',
  amount: '',
  due_date: '',
  is_mandatory: false,
  is_per_parent: false,
};

/**
 * Missing values become empty text or false. The day is cut to its first ten characters, which
 * drops a time part and lets isAskedAlready compare days as text.
 */
export const formOf = (notice: PaymentNotice): NoticeForm => ({
  section_ids: notice.section_ids ?? [],
  title: notice.title,
  description: notice.description ?? '',
  category_type: notice.category_type ?? 'classroom_project',
  subject_id: notice.subject ? String(notice.subject.id) : '',
  amount: String(notice.amount),
  due_date: notice.due_date?.slice(0, 10) ?? '',
  is_mandatory: Boolean(notice.mandatory),
  is_per_parent: Boolean(notice.is_per_parent),
});

/**
 * What is sent: a contribution to the whole school names no sections and only a classroom's has a subject. The form
 * keeps both, for who changes the type back.
 */
export const bodyOf = (form: NoticeForm, school_year_id?: number): NoticeBody => ({
  ...form,
  school_year_id,
  section_ids: form.category_type === 'gpta' ? [] : form.section_ids,
  subject_id: form.category_type === 'classroom_project' ? form.subject_id : '',
});

/**
 * Whether the classes are asked for it already, be it for another amount. Once that was due, the same may be asked for again,
 * with a new day: a class fund is so each month.
 */
export function isAskedAlready(form: NoticeForm, notices: readonly PaymentNotice[], today: string): boolean {
  const subject = ({ category_type, subject_id }: NoticeBody) => [category_type, subject_id].join('|');
  const asked = bodyOf(form);
  return notices.some((notice) => {
    const other = bodyOf(formOf(notice));
    const isSame = [notice.title, notice.package_title, notice.package_title && itemTitle(notice)].some(
      (title) => plainText(title ?? '') === plainText(asked.title),
    );
    // Text comparison orders the days, so `today` needs the same year-month-day form. A notice due
    // yesterday no longer stands in the way, unless the form names that very day; one without a
    // day stays open.
    const isOpen = !other.due_date || other.due_date >= today || other.due_date === asked.due_date;
    const sharesClass = other.section_ids.some((id) => asked.section_ids.includes(id));
    // bodyOf empties the sections of a 'gpta' contribution, so sharesClass is false between two of
    // them and can't be required.
    const isOfSame = subject(other) === subject(asked) && (asked.category_type === 'gpta' || sharesClass);
    return isSame && isOpen && isOfSame;
  });
}

export type ItemDraft = { title: string; amount: string; is_per_parent: boolean };
export type SubgroupDraft = { title: string; items: ItemDraft[] };
export type PackageDraft = { items: ItemDraft[]; subgroups: SubgroupDraft[] };

export const emptyItem: ItemDraft = { title: '', amount: '', is_per_parent: false };
/**
 * The second row is the shared emptyItem object itself, so an edit must replace a row, not mutate
 * it.
 */
export const emptyPackage: PackageDraft = {
  items: [{ ...emptyItem, is_per_parent: true }, emptyItem],
  subgroups: [],
};
export const mostItems = 30;

const allItems = ({ items, subgroups }: PackageDraft) => [
  ...items,
  ...subgroups.flatMap((group) => group.items),
];
export const itemCount = (draft: PackageDraft) => allItems(draft).length;
export const nominalTotal = (draft: PackageDraft) => sumOf(allItems(draft), ({ amount }) => amount);

/** The body of a package, or what it lacks. */
export function packageBody(
  form: NoticeForm,
  { items, subgroups }: PackageDraft,
  school_year_id?: number,
): PackageBody | { problem: string } {
  const asItem = ({ title, amount, is_per_parent }: ItemDraft, subgroup?: string): PackageItem => ({
    title: title.trim(),
    amount: centavosOf(amount) / 100,
    is_per_parent,
    ...(subgroup !== undefined && { subgroup_title: subgroup.trim() }),
  });
  // Blank rows outside a subgroup are dropped, but one with a title and amount '0' stays and fails
  // the next check. Subgroup rows aren't filtered, so a blank title there is reported.
  const sent = [
    ...items
      .filter(({ title, amount }) => title.trim() || centavosOf(amount) > 0)
      .map((item) => asItem(item)),
    ...subgroups.flatMap((group) => group.items.map((item) => asItem(item, group.title))),
  ];
  if (sent.length < 2 || sent.some(({ title, amount }) => !title || amount <= 0)) {
    return { problem: 'Add at least two complete contribution items with a name and amount.' };
  }
  // Subgroup rows have passed the check above by now, so their plain count is enough: a subgroup
  // with one good row is still refused.
  if (subgroups.some((group) => !group.title.trim() || group.items.length < 2)) {
    return { problem: 'Each subgroup needs a name and at least two contribution items.' };
  }
  const { section_ids, subject_id, title, description, category_type, due_date } = bodyOf(form);
  return {
    school_year_id,
    section_ids,
    package_title: title,
    description,
    category_type,
    subject_id: subject_id || null,
    due_date: due_date || null,
    is_mandatory: false,
    items: sent,
  };
}
