/** What the school server tells of contributions, receipts and cash. Amounts are pesos, as numbers or texts. */

type Text = string | null;
type Amount = number | string;

export type PaymentCategoryType = 'classroom_project' | 'hrpta' | 'glpta' | 'gpta';
export type PaymentCategoryGroup = 'gpta' | 'glpta' | 'hrpta' | 'classroom';
export type PaymentMethod = 'cash' | 'gcash' | 'maya' | 'bank_transfer' | 'other';

type PaymentSection = {
  id: number;
  name: string;
  grade_level: number;
  base_name?: Text;
  /** The reader sees what this class pays, and receives none of it. */
  is_only_read?: boolean;
};

export type PaymentLearner = {
  id: number;
  name: string;
  spoken_name?: string;
  lrn?: Text;
  section_id: number;
  section_name?: Text;
  /** The verified household; without one the learner stands alone. */
  household_key?: Text;
  household_kind?: 'parents' | 'single_parent' | 'guardian' | null;
  profile_photo_ready?: boolean;
};

/** One for each parent and child. */
export type PaymentParentLink = {
  id: number;
  student_id: number;
  name: string;
  relationship?: Text;
  is_guardian?: boolean;
};

type CollectorCandidate = { id: number; name: string; employee_id?: Text; designation?: Text };

/** Of the signed-in learner or family. */
export type MyBalance = {
  balance: number;
  official_balance?: number;
  official_amount_paid?: number;
  amount_paid?: number;
  pending_remittance_amount?: number;
};

type PaymentStatus = 'official_paid' | 'pending_remittance';
type CustodyStatus = 'teacher_held' | 'remittance_pending';

/** One payment of a learner, or of a household for what it owes together. */
export type PaymentCollection = {
  id: number;
  student_id: number;
  household_key?: Text;
  amount: Amount;
  /** Missing means that it is officially paid. */
  payment_status?: PaymentStatus | null;
  custody_status?: CustodyStatus | null;
  can_remit?: boolean;
  /** Cash of who has left the school, which the reader may hand over. */
  collector_left?: boolean;
  /** What no attached paper receipt covers yet; missing means all of it. */
  receipt_unreceipted_amount?: Amount | null;
  receipt?: Text;
  /** The collector's own reference. */
  receipt_number?: Text;
  date?: Text;
  method?: PaymentMethod | null;
  remarks?: Text;
  collector?: Text;
  collected_by?: { name: string } | null;
  qr_url?: Text;
  student_name?: Text;
  profile_photo_ready?: boolean;
  /** Set when it came from an approved claim. */
  submission_id?: number | null;
  /** One's own can be replaced by another paper receipt. */
  receipt_evidence?: { id: number; is_own?: boolean } | null;
};

/** What the server answers to new cash. The answers that it has kept from earlier builds don't name the contribution. */
export type RecordedCash = PaymentCollection & { notice_title?: string };

export type PaymentNotice = {
  id: number;
  title: string;
  description?: Text;
  category_type?: PaymentCategoryType | (string & {}) | null;
  category_group?: PaymentCategoryGroup | (string & {}) | null;
  subject?: { id: number; name: string } | null;
  /** For each household when `is_per_parent`, else for each learner. */
  amount: Amount;
  due_date?: Text;
  is_per_parent?: boolean;
  mandatory?: boolean;
  /** Only "approved" ones are collected. */
  status: string;
  created_by?: { id: number; name: string } | null;
  approved_by?: { id: number; name: string } | null;
  created_at?: Text;
  approved_at?: Text;
  section_ids?: number[];
  /** For who manages it: the names of classes that it asks too, but the page doesn't show. */
  other_sections?: string[];
  package_title?: Text;
  subgroup_title?: Text;
  eligible_count?: number;
  eligible_parent_count?: number;
  collected_count?: number;
  partial_count?: number;
  unpaid_count?: number;
  collected_total?: Amount;
  expected_total?: Amount;
  /** The two sums for each class, where the notices come without their payments. */
  section_totals?: { section_id: number; collected_total: Amount; expected_total: Amount }[];
  teacher_held_total?: Amount;
  remittance_pending_total?: Amount;
  can_collect?: boolean;
  can_approve?: boolean;
  can_manage?: boolean;
  /** Sent back with a change or an approval, it tells whether someone else has changed the notice meanwhile. */
  version?: string;
  collections?: PaymentCollection[];
  my_balances?: MyBalance[];
};

export type PaymentsWorkspace = {
  sections: PaymentSection[];
  /** Those whose payments these are: the reader may have narrowed the page to a grade or class. */
  shown_section_ids: number[];
  categories: PaymentNotice[];
  students: PaymentLearner[];
  parents: PaymentParentLink[];
  creator_sections: PaymentSection[];
  creator_subjects: { id: number; code?: Text; name: string }[];
  designated_collector_ids: number[];
  collector_candidates: CollectorCandidate[];
  family_stats: { families: number; single_parent_families: number; students_with_guardian?: number };
  can_create: boolean;
  can_manage_collectors: boolean;
  can_filter_scope: boolean;
  is_family: boolean;
};

type ReceiptClaimLine = {
  payment_category_id: number;
  student_id: number;
  learner_name?: Text;
  lrn?: Text;
  section_name?: Text;
  title?: Text;
  amount: Amount;
  is_per_parent?: boolean;
};

type ReceiptSignal = { code: string; severity: string; label: string; detail?: Text };
export type ReceiptAnalysis = { risk?: Text; method?: Text; signals?: ReceiptSignal[] };

/** What the server has read on the photo of a paper receipt. */
export type PaperTranscription = {
  total?: Amount | null;
  learners?: { student_id?: number | null; name: string; grade_section?: Text }[];
  items?: { label: string; amount: Amount }[];
  suggested_distribution?: { guard?: { student_id: number; amount: Amount }[] } | null;
  warning?: Text;
};

/** A payment that was made elsewhere and has a paper receipt. */
export type ReceiptClaim = {
  id: number;
  system_receipt_number: string;
  external_receipt_number?: Text;
  payment_date?: Text;
  remarks?: Text;
  total_amount: Amount;
  /** `pending`, `verified`, `pending_remittance`; anything else is a rejected one. */
  status: string;
  /** Who has accepted or rejected it. */
  reviewed_by?: Text;
  reviewed_at?: Text;
  lines: ReceiptClaimLine[];
  receipt_analysis?: ReceiptAnalysis | null;
  paper_transcription?: PaperTranscription | null;
  has_evidence?: boolean;
  qr_url?: Text;
  can_review?: boolean;
  /** It was accepted, and can still be rejected. */
  can_take_back?: boolean;
  /** Sent back with a decision, it tells whether the receipt was distributed anew or decided on meanwhile. */
  version?: string;
};

export type RemittanceLine = {
  collection_id: number;
  student_name?: Text;
  payment_title?: Text;
  amount: Amount;
};

/** Cash that a teacher has handed to the treasurer. */
export type Remittance = {
  id: number;
  remittance_number: string;
  date?: Text;
  method?: PaymentMethod | null;
  remarks?: Text;
  remitted_by?: { name: string } | null;
  lines: RemittanceLine[];
  total_amount: Amount;
  /** `pending`, `approved`; anything else was returned to the teacher. */
  status: string;
  treasurer?: { name: string } | null;
  reviewed_at?: Text;
  can_review?: boolean;
};

/** What anyone may know who holds a receipt. It names no learner. */
export type PublicReceipt = {
  title?: Text;
  system_receipt_number?: Text;
  receipt_number?: Text;
  external_receipt_number?: Text;
  payment_status?: Text;
  status?: Text;
  custody_status?: Text;
  date?: Text;
  amount: Amount;
  received_by?: Text;
  method?: Text;
  lines?: { title: string; amount: Amount }[];
};
