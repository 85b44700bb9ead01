const day = 86_400_000;
const letters = ['M', 'T', 'W', 'TH', 'F'];

type SchoolDay = { letter: string; dayOfMonth: number; today: boolean };

/** Monday to Friday around a date (YYYY-MM-DD), as the head of a class register has them; at a weekend the coming week. */
export function schoolWeek(date: string): SchoolDay[] {
  const today = Date.parse(date);
  const daysSinceSaturday = (new Date(today).getUTCDay() + 1) % 7;
  const monday = today + (2 - daysSinceSaturday) * day;
  return letters.map((letter, index) => {
    const at = monday + index * day;
    return { letter, dayOfMonth: new Date(at).getUTCDate(), today: at === today };
  });
}
