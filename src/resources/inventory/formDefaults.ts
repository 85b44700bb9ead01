/*
 * Holds the starting values of the inventory forms as plain objects. Each is a single object
 * shared by all who import it, so a form should copy it and not write to it; that goes for the
 * arrays inside as well. Null stands for a choice or number not yet given, and empty text for a
 * field not yet filled in.
 */
import type { SignatoryChoice } from '../borrowing/records';
import type { Condition, ReturnCondition } from '../conditions';
import type { CustodianBody, ItemBody, LocationBody, TransactionBody } from './records';

/** What each form of the inventory starts from. */

export const inventoryItemDefaults: ItemBody = {
  name: '',
  code: '',
  category_id: null,
  location_id: null,
  brand: '',
  model: '',
  serial_number: '',
  property_number: '',
  description: '',
  icon: '',
  image_url: '',
  quantity: 1,
  unit: 'pc',
  condition: 'good',
  acquisition_date: '',
  acquisition_cost: null,
  is_consumable: false,
  min_stock: 0,
  max_borrow_hours: 0,
  custodian_user_id: null,
};

export const locationFormDefaults: LocationBody = {
  name: '',
  building: '',
  floor: '',
  room_id: null,
  room_type: 'room',
  capacity: null,
  description: '',
  icon: '',
  logo_url: '',
  custodian_user_ids: [],
};

/**
 * The form picks several custodians at once, so the body's single user_id gives way to a list, and
 * item_id is left out.
 */
export const custodianAssignmentDefaults: Omit<CustodianBody, 'user_id' | 'item_id'> & {
  user_ids: number[];
} = {
  user_ids: [],
  location_id: null,
  assignment_type: 'room',
  assigned_date: '',
  remarks: '',
};

/**
 * Without the casts, null would be the only type these ids are known by, and a chosen number
 * wouldn't fit. They change types only, not values.
 */
export const transactionFormDefaults = {
  item_id: null as number | null,
  transaction_type: 'borrow',
  quantity: 1,
  borrower_type: 'student' as TransactionBody['borrower_type'],
  borrower_user_id: null as number | null,
  borrower_student_id: null as number | null,
  lender_user_id: null as number | null,
  purpose: '',
  remarks: '',
  duration_allowed_mins: 60,
  borrow_time: '',
  due_time: '',
  equipment_number: '',
  serial_number: '',
  release_condition: 'good' as Condition,
  class_type: 'regular',
  student_search: '',
  grade_filter: '',
  section_filter: '',
};

export const selfBorrowFormDefaults = {
  item_id: null as number | null,
  item_label: '',
  equipment_number: '',
  serial_number: '',
  item_description: '',
  custodian_user_id: null as number | null,
  custodian_name: '',
  schedule_key: '',
  signatory_choice: 'subject_teacher' as SignatoryChoice,
  purpose: '',
};

/**
 * The cast keeps the condition open to the other return conditions instead of plain text.
 */
export const returnRequestDefaults = { condition: 'good' as ReturnCondition, remarks: '' };
