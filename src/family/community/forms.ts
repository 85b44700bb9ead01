import type { PtaMeeting } from './records';

/** The one form behind meetings and campaigns; each shows its own fields of it. */
export type CommunityForm = {
  type: string;
  title: string;
  description: string;
  agenda: string;
  agenda_attachment: File | null;
  meeting_date: string;
  meeting_time: string;
  venue: string;
  section_id: string;
  start_date: string;
  end_date: string;
  coordinator_name: string;
  status: string;
  notes: string;
};
export type MeetingForm = CommunityForm & { id?: number };

export const communityFormDefaults: CommunityForm = {
  type: 'hrpta',
  title: '',
  description: '',
  agenda: '',
  agenda_attachment: null,
  meeting_date: '',
  meeting_time: '',
  venue: '',
  section_id: '',
  start_date: '',
  end_date: '',
  coordinator_name: '',
  status: 'active',
  notes: '',
};

export const formOfMeeting = (meeting: PtaMeeting): MeetingForm => ({
  ...communityFormDefaults,
  id: meeting.id,
  type: meeting.type ?? '',
  title: meeting.title,
  description: meeting.description ?? '',
  agenda: meeting.agenda ?? '',
  meeting_date: meeting.date,
  meeting_time: meeting.time ?? '',
  venue: meeting.venue ?? '',
  section_id: meeting.section_id ? String(meeting.section_id) : '',
});

/** What the next new record begins with: the texts of the last one, never its file. */
export const nextForm = ({ id: _, ...form }: MeetingForm): CommunityForm => ({
  ...form,
  agenda_attachment: null,
});
