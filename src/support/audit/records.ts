type Text = string | null;
type Ready = boolean | number | null;

export type AuditEvent = {
  id: number;
  created_at: string;
  /** None for what the system did. */
  user_id?: number | null;
  username?: Text;
  actor_name?: Text;
  student_id?: number | null;
  teacher_id?: number | null;
  student_photo_ready?: Ready;
  teacher_photo_ready?: Ready;
  account_photo_ready?: Ready;
  /** Its first word names the module. */
  action?: Text;
  details?: Text;
  client_source?: Text;
  ip_address?: Text;
  /** Of a row that stands for all that an account did. */
  activity_count?: number;
};

export type AuditActionCount = { label: string; value: number };

export type AuditList = {
  items: AuditEvent[];
  pagination: { current_page: number; last_page: number; total: number };
  /** Only when asked for. */
  actions?: AuditActionCount[];
  manager_view: boolean;
};

export type AuthorizationDecision = {
  id: number | string;
  outcome: string;
  response_status: number;
  decided_at: string;
  http_method: string;
  route: string;
  reason: string;
  school_id: number | null;
  school_year_id: number | null;
  section_id: number | null;
  work_mode: Text;
  teacher_load_id: number | null;
  /** What linked the account to the records at that moment. */
  relationship_evidence: {
    effective_on?: string;
    roles?: string[];
    assigned_school_id?: number | null;
    advisory_section?: boolean;
    authorized_section?: boolean;
    teacher_load_assigned?: boolean;
    learner_identity?: boolean;
    family_relationship?: boolean;
    temporary_designations?: string[];
  };
};
