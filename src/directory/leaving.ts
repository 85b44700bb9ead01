import { fullDateLabel } from '@/app/dates/calendarDates';

/** What follows when a teacher leaves, to be read before it is saved. Without a date they leave at once. */
export const leavingText = (date = '') =>
  `From ${date ? fullDateLabel(date) : 'today'} on, this teacher can no longer sign in as staff, and the class programs show “Teacher TBA” for their classes. Class records and the programs of earlier terms keep the name. If they advise a class, choose its next adviser under “Sections”; if they are the school head, designate the next one: later papers name none until then.`;
