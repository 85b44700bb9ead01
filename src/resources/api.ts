import { apiClient, type RequestScope } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';

type Text = string | null;
type Call = { scope?: RequestScope; signal?: AbortSignal };

/** A textbook that a learner answers for. */
export type LibraryAssignment = {
  id: number;
  student_id: number;
  book_title: string;
  book_number?: Text;
  issuing_teacher_name?: Text;
  subject_name?: Text;
  assigned_date: string;
  return_due_date?: Text;
  status: string;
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

export type InventoryPersonProfile = { transactions?: InventoryRecord[]; borrowing?: InventoryRecord[] };

export async function getLearnerInventory(learner: number, call: Call = {}): Promise<InventoryPersonProfile> {
  return unwrapResponseData(await apiClient.get(`/inventory/people/student/${learner}`, call));
}
