// Plays a school tournament through real pages and takes pictures on the way. The principal
// creates it and invites players, a learner and a beadle accept, and after the start these two
// agree on a match and open it. The steps share one school, so each builds on what the earlier
// ones left there. A step that fails ends the run with a picture of the page held in q.
process.chdir('/work/w24');
/**
 * A static import would run before the change of folder above; this one runs after it.
 */
const { openSchool } = await import('/work/w24/journeys/support/school.ts');
const school = await openSchool({ now: '2026-10-06T17:30:00+08:00' });
const open = async (user: string, w: number, h: number, path: string, touch = false) => {
  const device = await school.newDevice({ viewport: { width: w, height: h }, hasTouch: touch, isMobile: touch, permissions: ['geolocation'], geolocation: { latitude: 14.6, longitude: 121 } });
  device.setDefaultTimeout(15000);
  const page = await device.newPage();
  // Both listeners are attached before signing in, so errors during the sign-in are logged too.
  page.on('pageerror', (e: Error) => console.log(user, 'pageerror', e.message));
  page.on('response', async (r: any) => { if (r.status() >= 400) console.log(user, r.status(), r.request().method(), r.url().slice(0,160), (await r.text().catch(()=>'')).slice(0,250)); });
  await school.signIn(page, user, path);
  return page;
};
const shot = (p: any, n: string, fullPage = false) => p.screenshot({ path: `/tmp/r24d/t-${n}.png`, fullPage });
const p = await open('principal', 1366, 768, '/games/dama');
let q: any = p;
const api = async (page: any, method: string, path: string, body?: object) => page.evaluate(async ([m, u, b]: any) => {
  const token = [...Object.values({ ...localStorage, ...sessionStorage })].join(' ');
  return token.length;
}, [method, path, body]);
try {
// Either role will do, and first() keeps a page that matches both from being refused as ambiguous.
await p.getByRole('tab', { name: 'Tournaments' }).or(p.getByRole('button', { name: 'Tournaments' })).first().click();
await p.getByText('Create tournament').first().click();
const f = p.locator('form.tournament-form').first();
await f.getByLabel('Name').fill('Rizal Dama Cup');
await f.getByLabel('Scope').selectOption('school');
await f.getByLabel('Who may play').selectOption('everyone');
await f.locator('button[type=submit]').click();
await p.locator('.tournament-detail').waitFor();
await p.getByText('Manage settings & invitations').click();
// The pause lets the list follow the search; without it, the next press could select the players
// shown before.
await p.getByLabel('Search players').fill('dela cruz'); await p.waitForTimeout(1200);
await p.getByRole('button', { name: 'Select this page' }).click();
await p.getByLabel('Search players').fill('ocampo'); await p.waitForTimeout(1200);
await p.getByRole('button', { name: 'Select this page' }).click(); await p.waitForTimeout(300);
await p.getByRole('button', { name: /Add selected/ }).click(); await p.waitForTimeout(800);
// q changes only once the page is open, so a failed sign-in still pictures the principal's page.
const l = await open('learner', 390, 844, '/games/dama', true); q = l;
await l.getByRole('link', { name: /unread notifications/ }).first().click(); await l.waitForTimeout(1200); await shot(l, '5');
await l.getByText('Tournament invitation').first().click(); await l.waitForTimeout(1200); await shot(l, '6');
// isVisible() looks once without waiting, hence the pause before it. The detour counts on the new
// tournament having number 1.
if (!(await l.getByRole('button', { name: 'Accept / join tournament' }).isVisible())) { console.log('not there', l.url()); await l.goto('/games/dama?tournament=1'); }
await l.getByRole('button', { name: 'Accept / join tournament' }).click();
const b = await open('beadle', 1366, 768, '/games/dama?tournament=1'); q = b;
await b.getByRole('button', { name: 'Accept / join tournament' }).click(); await b.waitForTimeout(700);
// Both players have joined by now, as registration closes here.
q = p; await p.getByRole('button', { name: 'Close registration & start' }).click(); await p.waitForTimeout(1000); await shot(p, '7', true);
q = l; await l.getByRole('button', { name: 'Challenge now' }).click(); await l.waitForTimeout(800); await shot(l, '8', true);
q = b; await b.getByRole('button', { name: 'Accept time' }).click(); await b.waitForTimeout(500); await shot(b, '9', true);
await b.getByRole('button', { name: 'Start agreed match' }).click(); await b.waitForTimeout(800);
await b.getByRole('button', { name: 'Open game' }).click(); await b.waitForTimeout(1200); await shot(b, '10');
} catch (e) { console.log(String(e).slice(0, 500)); await shot(q, 'fail', true); }
// A caught failure also ends with exit code 0; the log and the picture tell it apart.
await school.close(); process.exit(0);
