import { apiClient, type RequestScope } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';

type Text = string | null;
type Call = { scope?: RequestScope; signal?: AbortSignal };

/** What was ticked at an inspection, by the keys of its checklist. */
export type StoredChecklist = Record<string, unknown>;

/** A textbook that a learner answers for. */
export type LibraryAssignment = {
  id: number;
  /** What its printed slip is known by. */
  slip_token?: Text;
  student_id: number;
  student_name?: Text;
  lrn?: Text;
  section_name?: Text;
  book_title: string;
  book_number?: Text;
  isbn?: Text;
  issuing_teacher_name?: Text;
  librarian_name?: Text;
  subject_name?: Text;
  assigned_date: string;
  return_due_date?: Text;
  returned_date?: Text;
  status: string;
  /** `new`, `good`, `fair`, `poor` or `damaged`, as all conditions. */
  condition?: Text;
  release_condition?: Text;
  release_condition_checklist?: StoredChecklist | null;
  release_remarks?: Text;
  return_condition?: Text;
  /** As the learner reports it. */
  student_return_condition?: Text;
  return_condition_checklist?: StoredChecklist | null;
  student_return_remarks?: Text;
  remarks?: Text;
};

/** A library book on loan for a while. */
export type LibraryBorrowing = {
  id: number;
  student_id: number;
  book_title: string;
  released_to_teacher_name?: Text;
  subject_name?: Text;
  borrow_date?: Text;
  due_date?: Text;
  return_date?: Text;
  status: string;
};

export type LibraryHistory = { assignments: LibraryAssignment[]; borrowings: LibraryBorrowing[] };

/** What the library has given to a learner. */
export async function getLibraryHistory(student_id: number, call: Call = {}): Promise<LibraryHistory> {
  async function itemsOf<Item>(path: string): Promise<Item[]> {
    const reply = await apiClient.get(path, { ...call, params: { student_id } });
    return unwrapResponseData<{ items?: Item[] }>(reply).items ?? [];
  }
  const [assignments, borrowings] = await Promise.all([
    itemsOf<LibraryAssignment>('/library/assignments'),
    itemsOf<LibraryBorrowing>('/library/borrowings'),
  ]);
  const isOwn = (item: { student_id: number }) => Number(item.student_id) === student_id;
  return { assignments: assignments.filter(isOwn), borrowings: borrowings.filter(isOwn) };
}

/** Equipment that was handed out or asked for; which fields are set depends on how. */
export type InventoryRecord = {
  id: number;
  item_id?: number | null;
  item_name?: Text;
  items_summary?: Text;
  location_id?: number | null;
  location_name?: Text;
  created_at?: Text;
  borrow_time?: Text;
  due_time?: Text;
  return_time?: Text;
  returned_at?: Text;
  status?: Text;
  return_status?: Text;
  release_condition?: Text;
  return_condition?: Text;
  remarks?: Text;
};

/** One thing that was borrowed, and its state when it left and came back. */
export type BorrowedItem = {
  id?: number;
  item_name?: Text;
  inventory_name?: Text;
  equipment_number?: Text;
  serial_number?: Text;
  quantity?: number | null;
  unit?: Text;
  release_condition?: Text;
  release_condition_checklist?: StoredChecklist | null;
  return_condition?: Text;
  /** As the borrower reports it. */
  borrower_return_condition?: Text;
  return_condition_checklist?: StoredChecklist | null;
};

/** A request for equipment, with its release and return. One for a single thing may be that thing's record itself. */
export type BorrowingRequest = BorrowedItem & {
  id: number;
  /** What its printed slip is known by. */
  slip_token?: Text;
  borrower_name?: Text;
  borrower_lrn?: Text;
  grade_name?: Text;
  section_name?: Text;
  subject_name?: Text;
  schedule?: {
    subject_name?: Text;
    teacher_name?: Text;
    teacher_firstname?: Text;
    teacher_middlename?: Text;
    teacher_lastname?: Text;
    teacher_suffix?: Text;
  } | null;
  supervising_teacher_name?: Text;
  supervising_teacher_firstname?: Text;
  supervising_teacher_middlename?: Text;
  supervising_teacher_lastname?: Text;
  supervising_teacher_suffix?: Text;
  custodian_name?: Text;
  location_name?: Text;
  purpose?: Text;
  usage_start_at?: Text;
  usage_end_at?: Text;
  released_at?: Text;
  return_due_date?: Text;
  returned_at?: Text;
  release_remarks?: Text;
  return_remarks?: Text;
  return_request_remarks?: Text;
  items?: BorrowedItem[] | null;
};

/** A room, library or workshop in which equipment is kept. */
export type InventoryLocation = {
  id: number;
  name: string;
  room_id?: number | null;
  room_type?: Text;
  item_count?: number;
  active_custodian_names?: Text;
  custodian_name?: Text;
};

export async function listInventoryLocations(signal?: AbortSignal): Promise<InventoryLocation[]> {
  const reply = unwrapResponseData<{ items?: InventoryLocation[] } | InventoryLocation[]>(
    await apiClient.get('/inventory/locations', { signal }),
  );
  return Array.isArray(reply) ? reply : (reply.items ?? []);
}

export type InventoryPersonProfile = { transactions?: InventoryRecord[]; borrowing?: InventoryRecord[] };

export async function getLearnerInventory(learner: number, call: Call = {}): Promise<InventoryPersonProfile> {
  return unwrapResponseData(await apiClient.get(`/inventory/people/student/${learner}`, call));
}
