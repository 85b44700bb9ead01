import { useEffect, useState } from 'react';
import { createMemoryRouter, Outlet, RouterProvider, useOutletContext, useSearchParams } from 'react-router';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useStrayLink } from './useStrayLink';

const classesOf: Record<string, number[]> = { 'This year': [7, 8], 'Last year': [1, 2] };

function Workspace() {
  const [year, setYear] = useState('This year');
  // The key on Outlet remounts the page when the year changes, so the hook's state starts afresh
  // and only its module-level record of entries carries over.
  return (
    <>
      {Object.keys(classesOf).map((name) => (
        <button key={name} type="button" onClick={() => setYear(name)}>
          {name}
        </button>
      ))}
      <Outlet key={year} context={classesOf[year]} />
    </>
  );
}

/** As the pages do, it shows the first class in place of an unknown one, and writes that into its address. */
function Page() {
  const classes = useOutletContext<number[]>();
  const [params, setParams] = useSearchParams();
  const named = Number(params.get('section_id'));
  const isListed = classes.includes(named);
  // A missing section_id becomes 0, which is in neither year's list, so the first class is shown.
  const shown = isListed ? named : (classes[0] ?? 0);
  // An address that names no class passes as listed: there is no link that could have gone astray.
  const isStray = useStrayLink({ isListed: !named || isListed, shown, isSettled: true });
  useEffect(() => {
    if (!isListed) setParams({ section_id: String(shown) }, { replace: true });
  }, [isListed, shown, setParams]);
  return (
    <p>
      Class {shown}, {isStray ? `in place of ${isListed ? 'another' : named}` : 'as named'}
    </p>
  );
}

async function open(search: string) {
  const routes = [
    {
      element: <Workspace />,
      children: [
        { path: '/record', element: <Page /> },
        { path: '*', element: null },
      ],
    },
  ];
  const router = createMemoryRouter(routes, { initialEntries: [`/record${search}`] });
  return { router, screen: await render(<RouterProvider router={router} />) };
}

test('a link to an unknown class is told from an address that a change of the year has overtaken', async () => {
  const { router, screen } = await open('?section_id=8');
  await expect.element(screen.getByText('Class 8, as named')).toBeVisible();
  await screen.getByRole('button', { name: 'Last year' }).click();
  // The entry for class 8 was already recorded as in order under "This year", so its class
  // vanishing from the list does not make it stray.
  await expect.element(screen.getByText('Class 1, as named')).toBeVisible();
  await router.navigate('/record?section_id=8');
  // The page has by now replaced the address with section_id=1, which is listed. The hook carries
  // the mark over because the navigation was a replace and the same class, 1, is still shown.
  await expect.element(screen.getByText('Class 1, in place of another')).toBeVisible();
  await router.navigate('/record?section_id=1');
  // The same address reached by a push is a new history entry, so it is judged afresh and found in
  // order.
  await expect.element(screen.getByText('Class 1, as named')).toBeVisible();
  await router.navigate(-1);
  // Going back restores the earlier entry's key, under which the replacement by class 1 was
  // recorded.
  await expect.element(screen.getByText('Class 1, in place of another')).toBeVisible();
  await router.navigate('/elsewhere');
  await router.navigate(-1);
  // Leaving unmounted the page, yet the record outlives it.
  await expect.element(screen.getByText('Class 1, in place of another')).toBeVisible();
  await screen.getByRole('button', { name: 'This year' }).click();
  // The mark was for class 1; the page now shows class 7, so it no longer applies.
  await expect.element(screen.getByText('Class 7, as named')).toBeVisible();
});
