/*
 * Gives each active user the messages meant for their role, dated back from a single moment. One
 * message is not fixed: its text comes from the next half day in the calendar, so the calendar
 * must be built first and must still have such a day ahead. The list of messages is made once and
 * then filtered for each user, which keeps the times equal for all who receive the same one.
 */
import type { NoticeTone } from '../../src/home/notifications/records.ts';
import type { News } from '../app/notify.ts';
import { manilaDate } from '../core/clock.ts';
import type { ClassSession } from '../scheduling/calendar.ts';
import { textOfClassDays } from '../scheduling/classDayTexts.ts';

/**
 * A message before it has a recipient: its time is an age in hours, not a date.
 */
type Message = {
  /**
   * Left out, it becomes 'info'.
   */
  tone?: NoticeTone;
  title: string;
  body: string;
  path: string;
  hoursAgo: number;
  /**
   * A message marked as read counts as read two hours after it came, so its age must be at least
   * two hours. One from 75 hours ago was read 73 hours ago.
   */
  read?: boolean;
  /**
   * Left out, the message goes to all roles; an empty list would reach nobody.
   */
  roles?: string[];
};

const teaching = ['class_adviser', 'subject_teacher', 'head_teacher'];

/** Oldest first, as they would have come in. */
// biome-ignore format: one message a line
const messagesOn = (halfDay: News): Message[] => [
  { title: 'Your profile', body: 'Check that your contact number and photo are up to date.', path: '/settings/profile', hoursAgo: 75, read: true },
  { title: 'Class program', body: 'The class programs of this term are published.', path: '/class-program', hoursAgo: 50, roles: ['principal', 'student', 'parent', ...teaching] },
  { tone: 'warning', title: 'Anecdotal records', body: 'Review the cases that are still open this term.', path: '/anecdotal', hoursAgo: 31, roles: ['guidance_counselor', 'principal'] },
  { tone: 'warning', title: 'Late enrollment', body: 'Some learners of this school year have no complete record yet.', path: '/students', hoursAgo: 30, roles: ['principal', 'registrar', 'admin', 'superadmin'] },
  { tone: 'warning', title: 'Textbook inventory', body: 'Count the textbooks that are still out on loan.', path: '/inventory/dashboard', hoursAgo: 29, roles: ['librarian'] },
  { tone: 'warning', title: 'Height and weight', body: 'The measurements of this term are due.', path: '/health', hoursAgo: 28, roles: ['nurse', 'class_adviser'] },
  { ...halfDay, hoursAgo: 26, read: true, roles: [...teaching, 'student', 'parent'] },
  { tone: 'warning', title: 'Class records', body: 'Encode the scores of the last summative test by Friday.', path: '/class-record', hoursAgo: 20, roles: teaching },
  { tone: 'warning', title: 'New registration', body: 'Jasmine R. Tiongson asks for an account: Grade 7 Sampaguita.', path: '/settings/accounts?request=1', hoursAgo: 5, roles: ['class_adviser', 'principal', 'registrar', 'admin', 'superadmin'] },
];

type HalfDay = { event_date: string; title: string; class_session: ClassSession };

/** What the calendar tells of its next half day. */
function newsOf(calendar: HalfDay[], today: string): News {
  // Takes the first match in the order given, so the calendar must be sorted by date for this to
  // be the next one. A half day that falls on today is passed over.
  const next = calendar.find(
    ({ event_date, class_session }) => event_date > today && class_session === 'morning',
  );
  // Stops the seeding instead of storing a notice without a date.
  if (!next) throw new Error(`The calendar has no half day after ${today}.`);
  const { event_date: date, class_session: session, title: reason } = next;
  return {
    ...textOfClassDays([{ name: 'All classes', date, session, reason }]),
    path: '/attendance/calendar',
  };
}

export function buildNotifications(
  users: { id: number; role: string; access_state: string }[],
  calendar: HalfDay[],
  now: Date,
) {
  // Today is the date in Manila, which can be a day ahead of the UTC date of the same moment.
  const messages = messagesOn(newsOf(calendar, manilaDate(now)));
  const hoursBefore = (hours: number) => new Date(now.getTime() - hours * 3_600_000).toISOString();
  return users
    .filter(({ access_state }) => access_state === 'active')
    .flatMap((user) =>
      messages
        .filter(({ roles }) => !roles || roles.includes(user.role))
        .map(({ title, body, path, tone = 'info', hoursAgo, read }) => ({
          user_id: user.id,
          title,
          body,
          path,
          tone,
          created_at: hoursBefore(hoursAgo),
          read_at: read ? hoursBefore(hoursAgo - 2) : null,
        })),
    );
}
