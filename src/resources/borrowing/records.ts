import type { GeofencePolicy } from '@/attendance/api';
import type { Condition, ReturnCondition, StoredChecklist } from '../conditions';
import type { ListPage } from '../listPage';
import type { SentLocation } from '../withLocation';

type Text = string | null;

/** One thing that was borrowed, and its state when it left and came back. */
export type BorrowedItem = {
  id?: number;
  inventory_item_id?: number | null;
  item_name?: Text;
  inventory_name?: Text;
  inventory_code?: Text;
  equipment_number?: Text;
  serial_number?: Text;
  quantity?: number | null;
  unit?: Text;
  icon?: Text;
  image_url?: Text;
  category_name?: Text;
  release_condition?: Text;
  release_condition_checklist?: StoredChecklist | null;
  return_condition?: Text;
  /** As the borrower reports it. */
  borrower_return_condition?: Text;
  return_condition_checklist?: StoredChecklist | null;
};

export type ApprovalStatus = 'pending' | 'approved' | 'rejected';

/** None before the approval. */
type ReleaseStatus = 'pending' | 'released' | 'discarded';

/** None before the release. */
type ReturnStatus = 'active' | 'overdue' | 'returned' | 'lost';

/**
 * A request for equipment, with its release and return. Lists leave out `items` and `schedule`; one for a single thing
 * may be that thing's record itself.
 */
export type BorrowingRequest = Omit<BorrowedItem, 'id'> & {
  id: number;
  /** What its printed slip is known by. */
  slip_token?: Text;

  borrower_name?: Text;
  borrower_lrn?: Text;
  /** Set when the borrower is a learner. */
  borrower_student_id?: number | null;
  borrower_user_id?: number | null;
  username?: Text;
  lrn?: Text;
  role?: Text;
  profile_photo_ready?: boolean;
  grade_name?: Text;
  section_name?: Text;

  subject_name?: Text;
  schedule?: {
    day_of_week?: Text;
    time_start?: Text;
    time_end?: Text;
    subject_name?: Text;
    teacher_name?: Text;
    teacher_firstname?: Text;
    teacher_middlename?: Text;
    teacher_lastname?: Text;
    teacher_suffix?: Text;
  } | null;
  supervising_teacher_user_id?: number | null;
  supervising_teacher_name?: Text;
  supervising_teacher_firstname?: Text;
  supervising_teacher_middlename?: Text;
  supervising_teacher_lastname?: Text;
  supervising_teacher_suffix?: Text;
  supervising_teacher_profile_photo_ready?: boolean;
  custodian_user_id?: number | null;
  custodian_name?: Text;
  signatory_choice?: SignatoryChoice | null;
  location_id?: number | null;
  location_name?: Text;
  purpose?: Text;

  created_at?: Text;
  borrow_date?: Text;
  usage_start_at?: Text;
  usage_end_at?: Text;
  return_due_date?: Text;

  approval_status?: ApprovalStatus;
  release_status?: ReleaseStatus | null;
  return_status?: ReturnStatus | null;
  return_request_status?: 'pending' | 'rejected' | null;
  released_at?: Text;
  releaser_name?: Text;
  release_remarks?: Text;
  returned_at?: Text;
  returner_name?: Text;
  return_remarks?: Text;
  /** Of the last accepted return of this equipment number. */
  suggested_release_condition?: Condition | null;
  /** What the borrower reports, and says of it. */
  return_request_condition?: ReturnCondition | null;
  return_request_remarks?: Text;
  borrower_return_remarks?: Text;

  item_count?: number;
  items_summary?: Text;
  items?: BorrowedItem[] | null;
};

export type BulkActionResult = {
  processed_count: number;
  failed_count: number;
  processed_ids: number[];
  /** What was left as it was. */
  skipped: SkippedRequest[];
};

export type SkippedRequest = { id: number; reason: string };

/** The same record under three rights. */
export type BorrowingMode = 'requests' | 'releases' | 'returns';

export type RequestFilters = {
  q?: string;
  approval_status?: ApprovalStatus | '';
  term?: number | string;
  /** The grade's name. */
  grade_level?: string;
  section_id?: number | string;
  subsection?: string;
  from?: string;
  to?: string;
  page?: number;
  per_page?: number;
};

export type ReviewAction = 'approve' | 'reject';

export type DeskFilters = {
  q?: string;
  location_id?: number | string;
  from?: string;
  to?: string;
  /** Of open loans. */
  status?: 'active' | 'pending' | 'overdue' | 'returned' | '';
  page?: number;
  per_page?: number;
};

export type DeskPage = ListPage<BorrowingRequest> & {
  /** Of returns: the open loans of the same filters, whatever their status. */
  summary?: { active: number; pending: number; overdue: number };
};

export type WorkflowBody = {
  remarks: string;
  condition_checklist?: StoredChecklist;
  release_condition?: Condition;
  /** With `lost` the loan ends and its stock isn't restored. */
  return_condition?: ReturnCondition;
};

export type SignatoryChoice = 'subject_teacher' | 'custodian' | 'both';

export type SelfBorrowSchedule = {
  key: string;
  label: string;
  can_request: boolean;
  is_current: boolean;
  teacher_user_id: number | null;
  teacher_name: Text;
};

export type SelfBorrowItem = {
  id: number;
  option_label: string;
  property_number: Text;
  code: Text;
  serial_number: Text;
  description: Text;
  custodian_user_id: number | null;
  custodian_name: Text;
};

export type SelfBorrowOptions = {
  student: { full_name: string; lrn: Text; grade_name: Text; section_name: Text } | null;
  schedules: SelfBorrowSchedule[];
  items: SelfBorrowItem[];
  purposes: { purpose: string }[];
  /** None where the school has set no boundary; one that isn't `enabled` lets learners borrow from anywhere. */
  geofence: (GeofencePolicy & { school_name: string }) | null;
};

export type SelfBorrowBody = {
  item_id: number;
  equipment_number: string;
  serial_number: string;
  item_description: string;
  schedule_key: string;
  signatory_choice: SignatoryChoice;
  purpose: string;
  location: SentLocation;
};
