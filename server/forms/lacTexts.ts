/** The dates and sentences that certificates of faculty development print. */

export function longDate(date: string): string {
  const format = { timeZone: 'UTC', month: 'long', day: 'numeric', year: 'numeric' } as const;
  return new Date(`${date}T00:00:00Z`).toLocaleDateString('en-US', format);
}

/** As it stands after "Given this": "6th day of October 2026". */
export function givenDate(date: string): string {
  const day = Number(date.slice(8));
  const ending = (day % 100 > 10 && day % 100 < 14 ? '' : ['', 'st', 'nd', 'rd'][day % 10]) || 'th';
  const [month = '', , year = ''] = longDate(date).split(' ');
  return `${day}${ending} day of ${month} ${year}`;
}

const standardFacilitation =
  'for generously sharing time and expertise as facilitator of the session **{topic}** during the {event_title}, held on {session_date}.';

export function facilitatorCitation(
  body: string | null,
  { event_title, topic, session_date }: { event_title: string; topic: string; session_date: string },
): string {
  const values: Record<string, string> = { event_title, topic, session_date: longDate(session_date) };
  return (body || standardFacilitation).replace(/\{(\w+)\}/g, (field, name) => values[name] ?? field);
}

/** Built from the sessions that the teacher has completed; an event without sessions has its own text. */
export function participationCitation(
  event: { title: string; body: string | null; began_on: string },
  topics: string[],
): string {
  if (topics.length === 0 && event.body) return event.body;
  const named = topics.map((topic) => `**${topic}**`);
  const list = [named.slice(0, -1).join(', '), named.at(-1)].filter(Boolean).join(' and ');
  const sessions = list && `, completing the ${topics.length === 1 ? 'session' : 'sessions'} on ${list}`;
  return `for active participation in the ${event.title} that began on ${longDate(event.began_on)}${sessions}.`;
}
