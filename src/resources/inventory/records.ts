/*
 * Declares the shapes of inventory data that screens, forms and requests share; these are types
 * only, so nothing of them remains at run time. Records that are read use null for a missing text,
 * while the bodies that are sent mostly use plain strings for text and null for an absent id, cost
 * or capacity. A form that starts from a record has to convert between the two, as locationToForm
 * does.
 */
import type { Condition } from '../conditions';
import type { SentLocation } from '../withLocation';

/**
 * Where a field is also marked with ?, its key may be missing altogether, so a reader has
 * undefined to handle besides null; a fallback with ?? covers both.
 */
type Text = string | null;
/**
 * Mixed into the filters of lists that come in pages. Both fields are optional, so a caller may
 * leave paging out.
 */
type Page = { page?: number; per_page?: number };

/**
 * An item can be disposed of, but TransactionBody types its release_condition as the plain
 * Condition.
 */
export type ItemCondition = Condition | 'disposed';

export type InventoryItem = {
  id: number;
  name: string;
  code: Text;
  category_id: number | null;
  category_name: Text;
  category_type: Text;
  category_icon: Text;
  location_id: number | null;
  location_name: Text;
  brand: Text;
  model: Text;
  serial_number: Text;
  property_number: Text;
  description: Text;
  icon: Text;
  image_url: Text;
  quantity: number;
  /** What is neither lent nor lost. */
  available_qty: number;
  unit: Text;
  /**
   * The bound for the low_stock filter, and it is inclusive: with a min_stock of 5, an item that
   * has exactly 5 counts as low.
   */
  min_stock: number;
  max_borrow_hours: number;
  condition: ItemCondition;
  custodian_user_id: number | null;
  custodian_name: Text;
  acquisition_date: Text;
  acquisition_cost: number | null;
  is_consumable: boolean;
  is_active: boolean;
};

/**
 * Texts that may be null in InventoryItem are plain strings here, so an edit form must turn null
 * into '' first. The names of category, location and custodian are left out, since the ids stand
 * for them, and so are available_qty and is_active.
 */
export type ItemBody = {
  name: string;
  code: string;
  category_id: number | null;
  location_id: number | null;
  brand: string;
  model: string;
  serial_number: string;
  property_number: string;
  icon: string;
  image_url: string;
  quantity: number;
  unit: string;
  condition: ItemCondition;
  custodian_user_id: number | null;
  acquisition_date: string;
  acquisition_cost: number | null;
  min_stock: number;
  max_borrow_hours: number;
  is_consumable: boolean;
  description: string;
};

export type ItemFilters = Page & {
  q?: string;
  status?: 'active' | 'inactive' | 'all' | '';
  type?: string;
  /**
   * Takes text as well as a number, because a select yields its value as text.
   */
  category_id?: number | string;
  location_id?: number | string;
  condition?: string;
  /** `1` for the items at or below their least stock. */
  low_stock?: 1;
};

export type CategoryBody = { name: string; type: string; description: string; icon: string };

/** A room, library or workshop in which equipment is kept. */
export type InventoryLocation = {
  id: number;
  name: string;
  /**
   * From here on the fields may be missing as well as null, except item_count, which may only be
   * missing. Only id and name can be read without a fallback.
   */
  code?: Text;
  building?: Text;
  floor?: Text;
  room_id?: number | null;
  room_type?: Text;
  capacity?: number | null;
  description?: Text;
  icon?: Text;
  logo_url?: Text;
  /**
   * When this is set, placeText shows it with linked_room_building and ignores the location's own
   * building and floor.
   */
  linked_room_name?: Text;
  linked_room_building?: Text;
  /** The first of its keepers. */
  custodian_name?: Text;
  custodian_user_id?: number | null;
  /**
   * One text, not a list. matchingLocations searches it together with custodian_name, so a
   * location is also found by a keeper who is not the first.
   */
  active_custodian_names?: Text;
  item_count?: number;
};

/**
 * The body that addLocation takes; NewLocationForm turns room_id and capacity into numbers or null
 * before it sends them. locationToForm covers neither capacity nor custodian_user_ids, so a form
 * built from it alone does not make a full LocationBody.
 */
export type LocationBody = {
  name: string;
  building: string;
  floor: string;
  room_id: number | null;
  room_type: string;
  capacity: number | null;
  description: string;
  icon: string;
  logo_url: string;
  custodian_user_ids: number[];
};

/** Who keeps a location, an item or the general inventory. */
export type CustodianAssignment = {
  id: number;
  user_id: number;
  user_name: string;
  user_role: Text;
  assignment_type: string;
  /**
   * Location and item can both be null; endQuestion then speaks of the general inventory. When
   * both names are there, it uses the location's.
   */
  location_id: number | null;
  location_name: Text;
  item_id: number | null;
  item_name: Text;
  assigned_date: Text;
  remarks: Text;
  is_active: boolean;
};

/**
 * Names the keeper by user_id alone. As in CustodianAssignment, location_id and item_id may both
 * be null, and the type does not forbid setting both.
 */
export type CustodianBody = {
  user_id: number;
  location_id: number | null;
  item_id: number | null;
  assignment_type: string;
  assigned_date: string;
  remarks: string;
};

/**
 * Because custodians also holds ended assignments, test is_active before treating somebody in it
 * as a present keeper.
 */
export type LocationAccountability = {
  location: InventoryLocation;
  /** Active and ended. */
  custodians: CustodianAssignment[];
  items: InventoryItem[];
};

/**
 * A transaction has one status at a time, so a test for 'active' alone passes over the overdue
 * ones. The summary in InventoryAnalytics counts differently: there, overdue records are part of
 * active.
 */
export type TransactionStatus = 'active' | 'overdue' | 'returned' | 'lost' | 'cancelled';

export type InventoryTransaction = {
  id: number;
  item_id: number;
  item_name: string;
  item_code: Text;
  transaction_type: string;
  status: TransactionStatus;
  borrower_name: Text;
  /**
   * A borrower is either a learner or an account, hence the two ids. Each may be null, so check
   * before opening a person from one of them.
   */
  borrower_student_id: number | null;
  borrower_user_id: number | null;
  lender_name: Text;
  processed_name: Text;
  quantity: number;
  purpose: Text;
  remarks: Text;
  equipment_number: Text;
  serial_number: Text;
  release_condition: Text;
  location_name: Text;
  borrow_time: Text;
  due_time: Text;
  returned_at: Text;
  /** Who took it back, or recorded it as lost. */
  closed_by?: Text;
};

export type TransactionFilters = Page & {
  q?: string;
  status?: string;
  transaction_type?: string;
  date?: string;
};

export type TransactionBody = {
  item_id: number;
  transaction_type: string;
  quantity: number;
  /**
   * The type does not tie this to the two ids below: the compiler accepts 'student' with only
   * borrower_user_id set, so the caller has to keep them in step.
   */
  borrower_type: 'student' | 'teacher' | 'staff';
  borrower_user_id: number | null;
  borrower_student_id: number | null;
  /** None: the teacher of the learner's present class. */
  lender_user_id: number | null;
  purpose: string;
  remarks: string;
  /**
   * In minutes, whereas an item's max_borrow_hours is in hours: a limit of 2 hours is 120 here.
   */
  duration_allowed_mins: number;
  /** Local times without a zone are Manila's. */
  borrow_time: string | null;
  due_time: string | null;
  equipment_number: string;
  serial_number: string;
  release_condition: Condition;
  class_type: string;
  student_search: string;
  grade_filter: string;
  section_filter: string;
  location: SentLocation;
};

/** All records of one borrower; which counts are set depends on the source. */
export type BorrowerGroup = {
  borrower_user_id: number | null;
  borrower_student_id: number | null;
  borrower_name: Text;
  borrower_lrn: Text;
  lrn: Text;
  username: Text;
  role: Text;
  profile_photo_ready: boolean;
  record_count: number;
  latest_item: Text;
  latest_location: Text;
  latest_at: Text;
  pending_count: number;
  released_count: number;
  active_count: number;
  overdue_count: number;
  returned_count: number;
  lost_count: number;
};

export type BorrowerFilters = Page & {
  /**
   * The one filter that must be given, as it decides which records are grouped by borrower.
   */
  source: 'transactions' | 'releases' | 'returns';
  q?: string;
  status?: string;
  location_id?: number | string;
  from?: string;
  to?: string;
};

export type InventoryStaff = {
  id: number;
  full_name: string;
  /** As people read it. */
  role: Text;
  is_teacher: boolean;
};

export type InventoryStudent = {
  id: number;
  lrn: string;
  full_name: string;
  firstname: string;
  lastname: string;
  grade_name: string;
  section_id: number;
  section_name: string;
};

/**
 * A room that a location can be linked to. linkedRoomFields copies its texts into a new location,
 * with '' for a missing building or floor; when room_type is null, the type already chosen stays.
 */
export type InventoryRoom = {
  id: number;
  room_name: string;
  building: Text;
  floor: Text;
  room_type: Text;
};

/**
 * Gathers the lists behind the choices of the inventory forms and filters. A component can ask for
 * just its part with Pick, as NewLocationForm does with staff and rooms, so a new list here does
 * not affect it.
 */
export type InventoryOptions = {
  categories: { id: number; name: string; type: string }[];
  locations: { id: number; name: string }[];
  staff: InventoryStaff[];
  conditions: ItemCondition[];
  types: { value: string; label: string }[];
  items: { id: number; name: string; available_qty: number; location_name: Text }[];
  purposes: { purpose: string }[];
  rooms: InventoryRoom[];
  /** The classes of the school year, for filters. */
  sections: { id: number; name: string; grade_name: string }[];
  /** Only when asked for, by those who lend or approve. */
  students: InventoryStudent[];
};

export type ChartRow = { label: string; value: number };

export type InventoryAnalytics = {
  items: {
    total: number;
    quantity: number;
    available: number;
    low_stock: number;
    categories: ChartRow[];
    locations: (ChartRow & { available: number })[];
    conditions: ChartRow[];
  };
  borrowing: {
    /** Each is the length of the list that its card opens; what is overdue is active too. */
    summary: {
      /** Requests that wait for approval. */
      pending: number;
      /** Approved, and waiting for their release. */
      approved: number;
      released: number;
      active: number;
      /** Returns that wait to be checked. */
      pending_return: number;
      overdue: number;
      returned: number;
    };
    top_borrowers: ChartRow[];
    top_equipment: ChartRow[];
    busy_locations: ChartRow[];
    /** By ISO date. */
    daily: ChartRow[];
  };
  transactions: { statuses: ChartRow[]; types: ChartRow[]; monthly: ChartRow[] };
};

export type InventorySummary = {
  items: number;
  categories: number;
  locations: number;
  total_quantity: number;
  available_quantity: number;
  low_stock: number;
  active_transactions: number;
  overdue_transactions: number;
};

/** A learner who still holds what should be back. */
export type AccountableStudent = {
  student_id: number;
  student_name: string;
  lrn: string;
  items_summary: string;
  outstanding_item_count: number;
  days_overdue: number;
};

export type InventoryDashboard = {
  summary: InventorySummary;
  low_stock: InventoryItem[];
  recent_transactions: InventoryTransaction[];
  accountability_students: AccountableStudent[];
};

export type RecommendationReply = { created_student_ids: number[]; message: string };

export type ReportKind = 'items' | 'low_stock' | 'transactions' | 'custodians';

/**
 * The union has no field that tells its members apart, so go by the ReportKind that was asked for.
 * There are four kinds but three shapes, since 'items' and 'low_stock' both list items.
 */
export type ReportRow = InventoryItem | InventoryTransaction | CustodianAssignment;

export type ReportFilters = Page & {
  report: ReportKind;
  q?: string;
  category_id?: number | string;
  location_id?: number | string;
  type?: string;
  transaction_type?: string;
  /** The condition of items, the status of transactions, or `active`, `inactive` and `all` custodians. */
  status?: string;
  from?: string;
  to?: string;
};

/**
 * Serves the borrowing lists and the transaction lists alike. Transactions carry status and
 * due_time, while requests carry return_status and return_due_date, so a reader should be ready to
 * find either pair null.
 */
export type AccountabilityRow = {
  id: number;
  borrower_name: Text;
  borrower_student_id: number | null;
  supervising_teacher_user_id: number | null;
  supervising_teacher_name: Text;
  lender_name: Text;
  status: Text;
  return_status: Text;
  return_due_date: Text;
  due_time: Text;
};

export type ItemAccountability = {
  item: InventoryItem;
  accountability: {
    borrowing: AccountabilityRow[];
    transactions: AccountabilityRow[];
    active_borrowing: AccountabilityRow[];
    active_transactions: AccountabilityRow[];
  };
};

/**
 * The id means something only together with type: student 7 and user 7 are two different people.
 */
export type InventoryPerson = { type: 'student' | 'user'; id: number };

/** A line of a person's history; which fields are set depends on the list. */
export type InventoryRecord = {
  id: number;
  item_id?: number | null;
  item_name?: Text;
  items_summary?: Text;
  location_id?: number | null;
  location_name?: Text;
  full_name?: Text;
  action?: Text;
  created_at?: Text;
  assigned_date?: Text;
  borrow_time?: Text;
  released_at?: Text;
  due_time?: Text;
  return_time?: Text;
  returned_at?: Text;
  status?: Text;
  return_status?: Text;
  release_status?: Text;
  release_condition?: Text;
  return_condition?: Text;
  remarks?: Text;
  processed_name?: Text;
  closed_by?: Text;
};

export type RelatedStudent = {
  id: number;
  full_name: string;
  lrn: string;
  request_count: number;
  overdue_count: number;
};

export type InventoryIdentity = {
  id: number;
  type: 'student' | 'user';
  full_name: string;
  username: Text;
  role: Text;
  grade_name: Text;
  school_name: Text;
  email: Text;
  lrn: Text;
  profile_photo_ready?: boolean;
};

/**
 * Each part is optional, so a screen has to cope with a profile that lacks its identity, its
 * summary or one of the lists.
 */
export type InventoryPersonProfile = {
  identity?: InventoryIdentity;
  summary?: {
    transactions: { total: number; overdue: number };
    borrowing: { total: number; overdue: number };
    custodian_assignments: number;
    audit_entries: number;
  };
  transactions?: InventoryRecord[];
  borrowing?: InventoryRecord[];
  custodian_assignments?: InventoryRecord[];
  audit_logs?: InventoryRecord[];
  supervised_borrowing?: InventoryRecord[];
  related_students?: RelatedStudent[];
  inventory_anecdotal_records?: InventoryRecord[];
};

export type InventoryCategory = {
  id: number;
  name: string;
  type: string;
  description: Text;
  icon: Text;
  item_count: number;
  available_quantity: number;
};

/** One use of a piece of equipment, asked for or handed out directly. */
export type EquipmentUse = {
  /**
   * Tells whether record_id belongs to a borrowing request or to a transaction. Keep the two
   * together when looking up or comparing uses.
   */
  source: 'borrowing' | 'transaction';
  record_id: number;
  request_item_id: number | null;
  item_id: number;
  item_name: string;
  item_code: Text;
  location_name: Text;
  equipment_number: Text;
  serial_number: Text;
  borrower_name: Text;
  borrower_lrn: Text;
  borrower_student_id: number | null;
  borrower_user_id: number | null;
  borrowed_at: Text;
  due_at: Text;
  returned_at: Text;
  release_condition: Text;
  return_condition: Text;
  status: string;
};
