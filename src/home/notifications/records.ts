import type { FamilyMember } from '@/app/prompts/api';

export type NoticeTone = 'warning' | 'danger' | 'success' | 'info';

export type NotificationItem = {
  id: number;
  type: NoticeTone | null;
  title: string | null;
  message: string | null;
  /** Where it leads. */
  link: string | null;
  url?: string | null;
  is_read: boolean;
  created_at: string;
  action?: { type?: string; request_id?: number; learner_name?: string } | null;
};

export type NotificationList = {
  items: NotificationItem[];
  /** Of all when the list was read, on whatever page it stands. */
  newest_id?: number | null;
  /** Over everything, not only the page. */
  unread_count: number;
  /** Health submissions that the user may approve. */
  health_approval_count: number;
  pagination: { page?: number; current_page?: number; last_page?: number; total?: number };
};

export type SubmittedRelative = Partial<FamilyMember> &
  Pick<FamilyMember, 'relationship' | 'lastname'> & {
    /** Of a parent on record, whose surname is to be corrected. */
    previous_lastname?: string | null;
    /** Who is on record already: the names of the other children, whose parent the learner gets. */
    parent_of?: string[];
    /** Another person of this name is on record, or perhaps the same. */
    has_namesake?: boolean;
    /** The school has a number of that person, by which they are known. */
    has_number?: boolean;
  };

/** What a learner says of the family, for those who answer for the record. */
export type FamilyProfileRequest = {
  learner: { name: string };
  section: { name: string } | null;
  status: string;
  submitted_at: string;
  members: SubmittedRelative[];
  /** Of what an approval puts on record. */
  version?: string;
};
