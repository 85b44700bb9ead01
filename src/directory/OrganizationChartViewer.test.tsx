/*
 * Drives the chart viewer in a real browser against a test server and checks whose details open,
 * which views a chart type offers, how the sheet fits and zooms, and what an export delivers. The
 * tests render through `open` and reach the viewer by its visible labels. Before each test the
 * window gets one size and a new server starts; a test that needs other replies starts its own
 * before it renders. Spies are taken back afterwards, as the export test replaces methods of the
 * browser itself.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import type { OrganizationChart } from './chartRecords';
import { ptaChart, schoolChart, sectionChart, sslgChart } from './charts/testCharts';
import { OrganizationChartViewer } from './OrganizationChartViewer';

let server: ReturnType<typeof startTestServer>;

beforeEach(async () => {
  // The phone test changes the window, and the fitted zoom depends on it, so the size is set anew.
  await page.viewport(1366, 768);
  server = startTestServer(({ url }) => (url.endsWith('/photo') ? { status: 404 } : undefined));
});
afterEach(() => vi.restoreAllMocks());

const open = (data: OrganizationChart, fileName?: string) =>
  render(<OrganizationChartViewer data={data} fileName={fileName} />);
/**
 * Without `exact` a text would also match as part of a longer label, whatever its case, and 'Fit'
 * could find more than one button.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const cardOf = (name: string | null | undefined) => button(`View ${name} details`);

test('details open for whom the reader may know, and for nobody when the reply says nothing', async () => {
  const chart = { ...sslgChart(), detail_access: undefined };
  await open(chart);
  await cardOf(chart.officers?.[0]?.name).click();
  await expect.element(page.getByText(/^Person details are available only for/)).toBeVisible();
  expect(page.getByRole('dialog').elements()).toHaveLength(0);
  await button('Dismiss access notice').click();
  expect(page.getByText(/^Person details are available only for/).elements()).toHaveLength(0);
  await cardOf(chart.advisers?.[1]?.name).last().click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('School Principal IV');
  // Neither the refused click nor the opened dialog asked the server for more than photos.
  expect(server.urls().filter((url) => !url.endsWith('/photo'))).toEqual([]);
});

test('the office sees who else holds the same office, and goes on from there', async () => {
  const chart = sectionChart(20);
  const others = [
    { id: 901, name: 'Ana Reyes', person_type: 'student', position: 'class_secretary_2' },
    { id: 902, name: 'Ben Cruz', person_type: 'student', position: 'class_treasurer' },
  ];
  server.answer = ({ url }) =>
    url.endsWith('/photo') ? { status: 404 } : { data: { data: { class_officers: others } } };
  server = startTestServer(server.answer);
  await open(chart);
  await cardOf(chart.officers?.[2]?.name).click();
  const dialog = page.getByRole('dialog');
  await expect.element(dialog.getByRole('heading', { name: 'All Secretary Officers' })).toBeVisible();
  // He is class_treasurer and so left out of the list of secretaries, while class_secretary_2
  // counts as one.
  expect(dialog.getByRole('button', { name: /Ben Cruz/ }).elements()).toHaveLength(0);
  await dialog.getByRole('button', { name: 'View Ana Reyes details' }).click();
  await expect.element(dialog.getByRole('heading', { name: 'Ana Reyes' })).toBeVisible();
  // Two people were shown one after the other, yet the chart was asked for once.
  expect(server.requests.filter(({ url }) => url === '/tavrel/sslg/organization-chart')).toHaveLength(1);
});

test('a family that can not be read is said in its own place', async () => {
  server = startTestServer(({ url }) => (url.endsWith('/photo') ? { status: 404 } : { data: { data: {} } }));
  const chart = ptaChart();
  await open(chart);
  await cardOf(chart.officers?.[0]?.name).click();
  const dialog = page.getByRole('dialog');
  await expect.element(dialog).toHaveTextContent('returned an invalid family record');
  // The officer's own part stays readable beside the error, which takes only the family's place.
  await expect.element(dialog).toHaveTextContent('President');
  const request = server.requests.find(({ url }) => url === '/family-links/parents/70');
  expect(request?.params).toMatchObject({ school_id: 1, school_year_id: 3 });
});

test('a chart shows what its type offers', async () => {
  await open(sslgChart());
  // A locator searches anew at each use, so this one serves before and after the clicks.
  const presidents = page.getByText('Classroom presidents · By grade and section');
  expect(presidents.elements()).toHaveLength(0);
  await button('Show presidents').click();
  await expect.element(presidents).toBeInTheDocument();
  await button('Officers only').click();
  expect(presidents.elements()).toHaveLength(0);
  expect(button('All learners').elements()).toHaveLength(0);
});

test('the sheet is fitted to the window and zooms within its limits', async () => {
  const { container } = await open(schoolChart());
  const sheet = container.querySelector('.chart-sheet');
  const viewport = container.querySelector('.chart-viewport');
  // The bounding box includes the scaling of the sheet; its layout width would be the same at each
  // zoom.
  const width = () => Math.round(sheet?.getBoundingClientRect().width ?? 0);
  await expect.poll(() => Math.abs(width() - ((viewport?.clientWidth ?? 0) - 36))).toBeLessThan(2);
  const slider = page.getByRole('slider', { name: 'Zoom' });
  await slider.fill('160');
  await button('Zoom in').click();
  // The slider already stood at the upper limit, so the button adds nothing: 2380 × 1.6 = 3808
  // pixels.
  await expect.poll(width).toBe(Math.round(2380 * 1.6));
  await slider.fill('40');
  await button('Zoom out').click();
  await button('Zoom out').click();
  // Two steps down from 40 % end at the lower limit of 35 %, which is 833 pixels.
  await expect.poll(width).toBe(Math.round(2380 * 0.35));
  const { style } = document.documentElement;
  // Registered before the size changes, so that the page gets its normal text back even when an
  // expectation below fails.
  onTestFinished(() => {
    style.fontSize = '';
  });
  style.fontSize = '200%';
  await button('Fit').click();
  // Text of double size doubles the lower limit to 70 %. The window of 1366 pixels alone would
  // give at most 1366 / 2380, about 57 %, so the limit decides: 1666 pixels.
  await expect.poll(width).toBe(Math.round(2380 * 0.7));
});

test('a phone that is turned shows the middle of the sheet again; its address bar leaves the zoom alone', async () => {
  await page.viewport(844, 390);
  const { container } = await open(schoolChart());
  const viewport = container.querySelector('.chart-viewport');
  const sheet = container.querySelector('.chart-sheet');
  const middle = (element: Element | null) => {
    const { left = 0, width = 0 } = element?.getBoundingClientRect() ?? {};
    return left + width / 2;
  };
  const offCentre = () => Math.abs(middle(sheet) - middle(viewport));
  await expect.poll(offCentre).toBeLessThan(2);
  await page.viewport(390, 844);
  await expect.poll(offCentre).toBeLessThan(2);

  await button('Zoom in').click();
  // A zoom chosen by hand, from which a new fit would be told apart.
  const zoomed = sheet?.getBoundingClientRect().width;
  // Only the height changes here, as when an address bar comes into view; the width stays 390.
  await page.viewport(390, 780);
  await expect.poll(() => window.innerHeight).toBe(780);
  // That nothing happens can not be polled for, so a late fit gets time to show itself.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(sheet?.getBoundingClientRect().width).toBe(zoomed);
});

/** A poster is drawn in many steps, and a busy machine pauses between any two of them. */
const patiently = { timeout: 240_000 };

test('an export that failed is repeated as what it was, on a whole A1 sheet', async () => {
  const files: Blob[] = [];
  const names: string[] = [];
  // Bound before the spy is set; called through URL later, it would be the mock calling itself
  // without end.
  const address = URL.createObjectURL.bind(URL);
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => {
    files.push(file as Blob);
    return address(file);
  });
  // Needs `function`, as the file name is read from the anchor that is `this`. The real click is
  // left out, so no download starts.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    names.push(this.download);
  });
  // A canvas hands over null when it can not make the image. Only the first call does so here; the
  // repeat gets the real method.
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementationOnce((done) => done(null));
  await open(sslgChart(), 'sslg-organization-chart');
  await button('Download A1 JPEG').click();
  await expect.element(page.getByRole('alert'), patiently).toHaveTextContent('Chart export did not finish');
  await button('Try again').click();
  // Just one name: the failed attempt delivered no file, and the repeat was a JPEG again.
  await expect.poll(() => names, patiently).toEqual(['sslg-organization-chart-a1.jpg']);
  const { width, height } = await createImageBitmap(files.at(-1) as Blob);
  // A1 on its side is 841 × 594 mm, which at 150 dots per inch gives 4967 × 3508.
  expect([width, height]).toEqual([4967, 3508]);
  await button('Download A1 PDF').click();
  await expect.poll(() => names.at(-1), patiently).toBe('sslg-organization-chart-a1.pdf');
  // This decoding has a character for each byte, so the binary parts of the file do not disturb
  // the search.
  const pdf = new TextDecoder('latin1').decode(await files.at(-1)?.arrayBuffer());
  // The same sheet in points, 72 to the inch; a single match also means a single page.
  expect(pdf.match(/\/MediaBox \[.*?\]/g)).toEqual(['/MediaBox [0 0 2383.94 1683.78]']);
});
