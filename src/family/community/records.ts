import type { LegalReference, OrganizationChart } from '@/directory/chartRecords';

type Text = string | null;

export type CommunityModule = 'pta' | 'brigada';
type Association = 'gpta' | 'hrpta' | 'glpta' | 'classroom';

export type CommunitySection = { id: number; name: string; grade_level: number };

export type PtaMeeting = {
  id: number;
  title: string;
  description?: Text;
  type?: Association | null;
  date: string;
  time?: Text;
  venue?: Text;
  /** None for a meeting of the whole school. */
  section_id?: number | null;
  section_name?: Text;
  /** One item a line. */
  agenda?: Text;
  has_agenda_attachment?: boolean;
  agenda_attachment_name?: Text;
  /** The reader may record who attends, now. */
  attendance_open?: boolean;
  /** The reader may change and archive it. */
  can_edit?: boolean;
};

export type PtaOfficer = {
  /** Names the seat and its holder, so that nobody removes the one who came after. */
  id: string;
  type: 'gpta' | 'hrpta';
  position: string;
  seat_key?: Text;
  name: string;
  /** Through whom a parent belongs to the school; only for those who may know. */
  learner?: Text;
  section_id?: number | null;
  section_name?: Text;
  section_names?: Text;
  candidate_type: 'parent' | 'teacher';
  person_type: string;
  parent_id?: number | null;
  teacher_id?: number | null;
  profile_photo_ready: boolean;
};

export type PtaChart = OrganizationChart & { legal_reference: LegalReference };

export type PtaWorkspace = {
  school_id: number;
  sections: CommunitySection[];
  records: PtaMeeting[];
  stats: Record<string, number>;
  officers: PtaOfficer[];
  /** The association's organization chart, once anyone holds an office. */
  pta_chart?: PtaChart | null;
  can_create: boolean;
  /** Whose meetings the reader may call; without a list those of the whole school too. */
  meeting_sections?: number[] | null;
  can_manage_officers: boolean;
  /** The account records its own attendance. */
  can_self_attend: boolean;
};

/** A parent or guardian who is expected for a learner; without a parent, a learner whose family isn't on record. */
export type PtaParticipant = {
  student_id: number;
  parent_id: number | null;
  parent: Text;
  relationship: Text;
  /** As lists have the name, and as one speaks it. */
  learner: string;
  spoken_name: string;
  lrn: string;
  section_id: number | null;
  section_name: Text;
  student_sex: Text;
  attendance_status: 'present' | null;
};

export type WalkInAttendee = {
  id: number;
  attendee_name: string;
  relationship: Text;
  notes: Text;
  learner_name: Text;
  section_name: Text;
  student_id: number;
};

export type PtaAttendanceSheet = {
  participants: PtaParticipant[];
  manual_attendees: WalkInAttendee[];
  summary: Record<string, number>;
  can_take_attendance: boolean;
  is_student_viewer: boolean;
};

/** One parent's attendance for one learner; null takes it back. */
export type AttendanceEntry = {
  parent_id: number;
  student_id: number;
  status: 'present' | null;
  recorded_at?: string;
};

export type PtaCandidate = {
  candidate_type: 'parent' | 'teacher';
  parent_id?: number | null;
  teacher_id?: number | null;
  student_id?: number | null;
  name: string;
  learner?: Text;
  lrn?: Text;
  section_name?: Text;
};

export type BrigadaCampaign = {
  id: number;
  title: string;
  notes?: Text;
  start_date: string;
  end_date: string;
  coordinator?: Text;
  donations: number;
  volunteers: number;
  activities: number;
  status: 'draft' | 'active' | 'completed';
  section_id?: number | null;
};

export type BrigadaWorkspace = {
  school_id: number;
  sections: CommunitySection[];
  records: BrigadaCampaign[];
  stats: Record<string, number>;
  can_manage: boolean;
};
