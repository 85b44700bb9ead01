/*
 * Opens pages at laptop or phone width and asks the browser's own layout whether a group of
 * elements stands in a single row with nothing cut off. Each entry of the table gives the account,
 * the expected count, the path, the selector and the viewport. One school serves all the cases,
 * which only sign in and measure.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool();
});

afterAll(() => school.close());

// Of 1280 pixels, a scroll bar takes 15.
const laptop = { width: 1265, height: 720 };
const phone = { width: 360, height: 800 };

test.each([
  ['principal', 'figures of the start page', 8, '/', '.metric-cards > *', laptop],
  ['principal', 'pages of the inventory', 9, '/inventory/locations', '.workspace-tabs a', laptop],
  ['principal', 'buttons above the payments', 7, '/payments', '.page-header__actions > *', laptop],
  ['principal', 'filters of the students', 6, '/students', '.toolbar select', laptop],
  ['parent', 'buttons above a family’s payments', 3, '/payments', '.page-header__actions > *', phone],
  ['parent', 'headings that sort them', 4, '/payments', 'thead button:visible', phone],
])(
  '%s: the %s stand in one row, and all %i in sight',
  async (username, _what, count, path, selector, viewport) => {
    const page = await (await school.newDevice({ viewport })).newPage();
    await school.signIn(page, username, path);
    const seen = () =>
      page.locator(selector).evaluateAll((all) => {
        const boxes = all.map((one) => one.getBoundingClientRect());
        // What is cut off or covered isn't found at its own end.
        const whole = all.filter((one, at) => {
          // The probe sits 2 pixels inside the right edge, at half height. Outside the viewport
          // elementFromPoint gives null, and contains(null) is false, so an element beyond the
          // edge counts as missing.
          const { right, top, height } = boxes[at] as DOMRect;
          return one.contains(document.elementFromPoint(right - 2, top + height / 2));
        });
        // Rounding keeps fractions of a pixel from making a second row: tops of 100.2 and 100.4
        // both become 100.
        return { whole: whole.length, rows: new Set(boxes.map(({ top }) => Math.round(top))).size };
      });
    await expect.poll(seen).toEqual({ whole: count, rows: 1 });
  },
);
