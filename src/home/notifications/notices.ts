/*
 * Turns notification records into what the page shows and works out the list that results when
 * items are read. groupOf places an item under a heading, and inGroups puts a whole list into the
 * order of those headings. withRead and withAllRead return new lists and leave the old one as it
 * was. relativeLine describes a submitted family member, with newLink wording the part for one
 * without a parent_id.
 */
import { CircleCheck, Info, type LucideIcon, TriangleAlert } from 'lucide-react';
import { momentText } from '@/app/dates/clock';
import { joinPersonName } from '@/app/personNames';
import { pronounsOf } from '@/family/pronouns';
import type { NotificationItem, NotificationList, SubmittedRelative } from './records';

export const statusFilters = [
  { value: 'all', label: 'All notifications' },
  { value: 'unread', label: 'Unread only' },
  { value: 'read', label: 'Read only' },
] as const;

/**
 * Derived from the filters above, so a new one there fails to compile until emptyTexts has a text
 * for it.
 */
export type StatusFilter = (typeof statusFilters)[number]['value'];

export const emptyTexts: Record<StatusFilter, string> = {
  unread: 'You have no unread notifications.',
  read: 'You have no read notifications yet.',
  all: 'You have no notifications yet.',
};

type Group = { type: string; heading: string; icon: LucideIcon };

const information: Group = { type: 'info', heading: 'Information', icon: Info };
const certificates: Group = { type: 'certificate', heading: 'Certificates', icon: CircleCheck };

/** In the order of the page. */
const groups: Group[] = [
  certificates,
  { type: 'warning', heading: 'Action required', icon: TriangleAlert },
  { type: 'danger', heading: 'Urgent alerts', icon: TriangleAlert },
  { type: 'success', heading: 'Completed updates', icon: CircleCheck },
  information,
];

export function groupOf({ link, type }: Pick<NotificationItem, 'link' | 'type'>): Group {
  // The link decides before the type: such an attendance link stands under Certificates even when
  // its type is 'warning'.
  if (link?.includes('/certificates/attendance?view=lac')) return certificates;
  return groups.find((group) => group.type === type) ?? information;
}

/**
 * Groups are compared by identity, so groupOf has to return the very objects that are in `groups`;
 * the items of a copied group would vanish from the page. Within a group the items keep their
 * order.
 */
export const inGroups = (items: NotificationItem[]): NotificationItem[] =>
  groups.flatMap((group) => items.filter((item) => groupOf(item) === group));

/**
 * With || an empty title gets the fallback too, not only null.
 */
export const titleOf = ({ title }: NotificationItem) => title || 'NIMBRA update';
export const messageOf = ({ message }: NotificationItem) => message || 'A workflow item was updated.';

export function recordedTime(time: string | null | undefined): string {
  if (!time) return 'Not recorded';
  // A text that can't be parsed as a date is shown as it came.
  return Number.isNaN(Date.parse(time)) ? time : momentText(time);
}

/** The submission of a learner's family that an item asks to review, if it does. */
export function familyRequestIdOf({
  action,
  link,
}: Pick<NotificationItem, 'action' | 'link'>): number | null {
  const named = action?.type === 'family_profile_review' ? Number(action.request_id) : 0;
  // A missing request_id becomes NaN, which is not above 0 either, so the link gets its turn.
  if (named > 0) return named;
  // The pattern covers the whole link, so '/parents?family_request=12&tab=2' gives null. Without a
  // match Number(undefined) is NaN, which || turns into null.
  return Number(/^\/parents\?family_request=(\d+)$/.exec(link ?? '')?.[1]) || null;
}

const isHealthReview = ({ link }: NotificationItem) => /^\/health\?.*review=\d+/.test(link ?? '');

/** The list with this item read, until the server's own counts are here. */
export function withRead(
  list: NotificationList,
  read: NotificationItem,
  unread = list.unread_count - 1,
): NotificationList {
  // Only an item that links to a health review lowers this count. The default for `unread` takes
  // one off without looking at is_read, so it suits an item that was unread until now. Counts that
  // were already 0 stay there instead of going to -1.
  const waiting = list.health_approval_count - (isHealthReview(read) ? 1 : 0);
  return {
    ...list,
    items: list.items.map((item) => (item.id === read.id ? { ...item, is_read: true } : item)),
    unread_count: Math.max(0, unread),
    health_approval_count: Math.max(0, waiting),
  };
}

export const withAllRead = (list: NotificationList, unread = 0): NotificationList => ({
  ...list,
  items: list.items.map((item) => ({ ...item, is_read: true })),
  unread_count: unread,
});

/** "Father: Ramon Cruz · 0917 555 0100 · new link" */
export function relativeLine(member: SubmittedRelative): string {
  const { relationship, guardian_relationship, contact_number, email, occupation, is_deceased } = member;
  // A parent_id means that the person is on record and only the surname changes; has_namesake and
  // parent_of are then not looked at.
  const change = member.parent_id
    ? `surname correction from ${member.previous_lastname || 'the current record'}`
    : newLink(member);
  // Empty, null and false facts are filtered out below, so no separator stands without a text.
  const facts = [guardian_relationship, contact_number, email, occupation, is_deceased && 'deceased', change];
  return [`${relationship}: ${joinPersonName(member)}`, ...facts.filter(Boolean)].join(' · ');
}

function newLink(member: SubmittedRelative): string {
  const { parent_of, has_namesake, has_number, firstname, lastname, relationship } = member;
  // A known parent settles who it is, so this comes before the question of a namesake. An empty
  // list counts as none.
  if (parent_of?.length) return `new link to the parent on record of ${parent_of.join(', ')}`;
  if (!has_namesake) return 'new link';
  const name = joinPersonName({ firstname, lastname });
  const { whom, whose, ofWhom } = pronounsOf(relationship);
  const namesake = `new link · another ${name} is on record`;
  return has_number
    ? `${namesake}. If it is ${whom}, return this and ask for the number that the school has`
    : `${namesake}, and may be the same. The school has no number of ${ofWhom}: have one entered with ${whose} record first`;
}
