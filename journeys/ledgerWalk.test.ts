/*
 * Takes seeded random walks through attendance and scores on several tabs, with bad weather, wrong
 * clocks, reloads and crashes between the entries. Each entry that a page accepts goes through
 * note() into the ledger, so the ledger holds the last value of each cell touched. When a walk
 * ends, the sky is cleared and the clocks are set right; then the school's tables are compared
 * with the ledger, and after them every tab. The school and the tabs live on from one walk to the
 * next, while ledger, hands and story begin empty.
 */
import type { BrowserContext } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createDice, type Ledger, markCell, scoreCell, storedCells } from './support/ledger.ts';
import { openSchool, type School } from './support/school.ts';
import {
  type Ending,
  follow,
  hearFromSchool,
  pressMark,
  shownCells,
  startAnew,
  type Tab,
  typeScore,
  untilPrepared,
} from './support/tab.ts';
import { badWeather, type WeatherEvent } from './support/weather.ts';

/**
 * A teacher's day on two devices, beside a colleague, with all that can go wrong. A ledger notes what was entered last;
 * at the end the school and every screen must say the same. `WALKS=1-200` walks that many.
 */

const [first = 1, last = 3] = (process.env.WALKS ?? '1-3').split('-').map(Number);
/**
 * For WALKS=4-6 the length is 3 and the seeds are 4, 5 and 6. Each seed is a test of its own.
 */
const seeds = Array.from({ length: last - first + 1 }, (_, at) => first + at);
const steps = 30;
/** Within this time of each other, two hands at one cell leave open who was last. */
const unclear = 5_000;

/**
 * The ids and addresses needed to enter something for a class: period and item are the parts of a
 * cell's key beside the learner, roster and record the pages where marks and scores are entered.
 */
type Class = { period: number; item: number; roster: string; record: string; learners: number[] };

let school: School;
let classes: Class[];
/** The teacher's: a phone, and a laptop with two. */
let tabs: Tab[];
/**
 * Kept out of tabs, so neither weather nor a wrong clock ever reaches this one.
 */
let colleague: Tab;
/**
 * Weather and clock belong to a device, not to a tab: the laptop's two tabs share one entry in
 * each of these maps.
 */
const clouds = new Map<BrowserContext, { clear(): Promise<unknown> }>();
const minutesFast = new Map<BrowserContext, number>();

beforeAll(async () => {
  school = await openSchool({ now: '2026-10-06T14:00:00+08:00' });
  classes = ['Rosal', 'Narra'].map(findClass);
  const [phone, laptop] = [await signIn('phone', 'teacher'), await signIn('laptop', 'teacher')];
  // The copy keeps the laptop's device and so its session, but has a page of its own.
  const second = { ...laptop, name: 'second tab', page: await laptop.device.newPage() };
  await second.page.goto('/');
  tabs = [phone, laptop, second];
  // One tab of each device visits all rosters and records; the laptop's other tab shares what its
  // device has stored.
  for (const tab of [phone, second]) {
    for (const { roster, record } of classes) {
      await follow(tab, roster);
      await follow(tab, record);
    }
    await untilPrepared(tab);
  }
  colleague = await signIn('colleague', 'principal');
});

afterAll(() => school.close());

function findClass(name: string): Class {
  // The period must be one of a Tuesday, since that is the day to which the school's clock is set.
  const found = school.db.get<{ section: number; load: number; item: number; period: number }>(
    `SELECT s.id AS section, l.id AS load, i.id AS item, e.id AS period
     FROM sections s JOIN teaching_loads l ON l.section_id = s.id JOIN users u ON u.teacher_id = l.teacher_id
     JOIN grade_items i ON i.load_id = l.id AND i.period = 2 AND i.title = 'Quiz 1'
     JOIN schedule_entries e ON e.section_id = s.id AND e.teacher_id = l.teacher_id
     WHERE u.username = 'teacher' AND s.section_name = ? AND e.day = 'Tuesday' AND e.term = 2`,
    [name],
  );
  if (!found) throw new Error(`The teacher has no class ${name}.`);
  const { section, load, ...cells } = found;
  // With so few learners the hands often meet. Two classes of five, each with a mark and a score,
  // make 20 cells at most.
  const learners = school.db.all<{ id: number }>(
    'SELECT learner_id AS id FROM enrollments WHERE section_id = ? AND is_active = 1 LIMIT 5',
    [section],
  );
  return {
    ...cells,
    roster: `/attendance?section_id=${section}`,
    record: `/class-record?load=${load}&period=2`,
    learners: learners.map(({ id }) => id),
  };
}

/** For longer than a page lives: the next one finds the session. */
async function signIn(name: string, username: string): Promise<Tab> {
  const device = await school.newDevice({ serviceWorkers: 'allow' });
  const page = await device.newPage();
  // The roster is asked for before signing in, so the classes must have been found by then. Its
  // first cell tells that the sign-in has led back to it.
  await page.goto(classes[0]?.roster ?? '');
  await page.getByLabel('Keep me signed in').check();
  await school.giveCredentials(page, username);
  await page.locator('[data-cell="mark"]').first().waitFor();
  return { name, device, page };
}

async function clearSky(device: BrowserContext): Promise<void> {
  await clouds.get(device)?.clear();
  clouds.delete(device);
}

/**
 * Sets the device's clock to so many minutes from the school's. Going from -50 to 0 counts as
 * forward just as going from 0 to 50 does. The weather is cleared first, because the tabs of the
 * device must then hear from the school, and it does not come back until the next weather deed.
 */
async function setClock(tab: Tab, minutes: number): Promise<void> {
  const { device } = tab;
  // Put forward, a clock looks like that of a phone which has slept, until the school answers.
  const isForward = minutes > (minutesFast.get(device) ?? 0);
  if (isForward) await clearSky(device);
  minutesFast.set(device, minutes);
  await device.clock.setSystemTime(school.clock.now().getTime() + minutes * 60_000);
  for (const own of tabs) if (isForward && own.device === device) await hearFromSchool(own);
}

/**
 * Gives one sentence for each cell that differs, so an empty list means that the tab agrees and a
 * failure explains itself.
 */
async function differences(tab: Tab, ledger: Ledger): Promise<string[]> {
  const shown = await shownCells(tab, ledger);
  return [...shown].flatMap(([cell, value]) =>
    value === ledger.get(cell) ? [] : `${tab.name} shows ${value} for ${cell}, not ${ledger.get(cell)}`,
  );
}

test.each(seeds)('walk %i ends as it was entered', async (seed) => {
  const dice = createDice(seed);
  const ledger: Ledger = new Map();
  const hands = new Map<string, { of: Tab; at: number }>();
  const story: string[] = [];

  // A tab may always change its own last entry. Another must wait more than five seconds, measured
  // by the clock of the test and not by that of a device, which may be 50 minutes off.
  const isFree = (cell: string, tab: Tab) => {
    const hand = hands.get(cell);
    return !hand || hand.of === tab || Date.now() - hand.at > unclear;
  };
  function note(tab: Tab, cell: string, value: string | number | null): void {
    ledger.set(cell, value);
    hands.set(cell, { of: tab, at: Date.now() });
    story.push(`${tab.name}: ${cell} = ${value}`);
  }

  async function mark(tab: Tab, { period, learners }: Class): Promise<void> {
    // Learner and choice are drawn before the cell is asked for, here and in score(), so a cell
    // that is not free does not shift the dice for the rest of the walk.
    const learner = dice.pick(learners);
    const choice = dice.pick(['present', 'absent', 'late', 'cutting_class']);
    const cell = markCell(period, learner);
    const mark = isFree(cell, tab) ? await pressMark(tab, learner, choice) : undefined;
    // What the page made of the press is noted, not the choice. null is a value of its own here;
    // only undefined means that nothing was entered.
    if (mark !== undefined) note(tab, cell, mark);
  }

  async function score(tab: Tab, { item, learners }: Class): Promise<void> {
    const learner = dice.pick(learners);
    const points = dice.roll(21);
    const cell = scoreCell(item, learner);
    if (isFree(cell, tab) && (await typeScore(tab, learner, item, String(points)))) note(tab, cell, points);
  }

  const deeds = {
    async edit(tab: Tab) {
      const { pathname, search } = new URL(tab.page.url());
      const isAt = (address: string) => (pathname + search).startsWith(address);
      // A roll of 2 makes three rounds, so there is at least one. A tab on neither page of a class
      // enters nothing.
      for (let count = dice.roll(5); count >= 0; count -= 1) {
        for (const place of classes) {
          if (isAt(place.roster)) await mark(tab, place);
          if (isAt(place.record)) await score(tab, place);
        }
      }
    },
    async goOn(tab: Tab) {
      const { roster, record } = dice.pick(classes);
      const address = dice.pick([roster, record]);
      story.push(`${tab.name}: to ${address}`);
      await follow(tab, address);
    },
    async end(tab: Tab) {
      const ending = dice.pick<Ending>(['reload', 'close', 'crash']);
      story.push(`${tab.name}: ${ending}`);
      await startAnew(tab, ending);
    },
    async weather({ name, device }: Tab) {
      // The old weather goes before the new one comes, so that a device never has two at once.
      await clearSky(device);
      const order = [1, 2, 3].map(() =>
        dice.pick<WeatherEvent>(['fine', 'late', 'lost', 'silent', 'failing', 'foreign', 'portal']),
      );
      const reads = dice.roll(2) === 1;
      story.push(`${name}: ${order}${reads ? ', reads too' : ''}`);
      clouds.set(device, await badWeather(device, { order, reads }));
    },
    async clock(tab: Tab) {
      const minutes = dice.pick([-50, 0, 50]);
      story.push(`${tab.name}: clock ${minutes}`);
      await setClock(tab, minutes);
    },
    // Ignores the tab it is given. The colleague stays with the first class, where the entries
    // meet those of the teacher.
    colleague: () => mark(colleague, classes[0] as Class),
  };

  // The second tab comes last and replaces the weather that the laptop has just been given.
  for (const tab of tabs) await deeds.weather(tab);
  // Edit stands in the list four times out of nine, so that the other deeds have something to
  // disturb.
  const choices = [deeds.edit, deeds.edit, deeds.edit, ...Object.values(deeds)];
  for (let step = 0; step < steps; step += 1) await dice.pick(choices)(dice.pick(tabs));

  for (const tab of tabs) {
    await clearSky(tab.device);
    await setClock(tab, 0);
  }
  try {
    // The school comes first: entries still waiting on a device need time to arrive, and a screen
    // can be judged only when the stored values are right.
    await expect.poll(() => storedCells(school, ledger)).toEqual(ledger);
    for (const tab of [...tabs, colleague]) {
      await hearFromSchool(tab);
      await expect.poll(() => differences(tab, ledger)).toEqual([]);
    }
  } catch (failure) {
    // The story is printed only for a walk that fails, and tells in order what each tab did.
    console.log(story.join('\n'));
    throw failure;
  }
});
