import { useEffect, useRef, useState } from 'react';
import { useLocation, useNavigate, useNavigationType } from 'react-router';

type Filters = Record<string, string>;

/**
 * The values that a filter may have. One that is named without a list, as while only the server knows it, takes any text;
 * it is chosen all the same, and each choice is a step for the back button.
 */
type Choices<F> = { [Name in keyof F]?: readonly string[] | undefined };

/**
 * For a choice whose list comes from the server: what it can be set to, as soon as that is known. Another school year has
 * other sections, and a link may name one that its reader isn't offered.
 */
export const offeredIn = <Item>(items: readonly Item[] | undefined, textOf: (item: Item) => unknown) =>
  items && ['', ...items.map((item) => String(textOf(item) ?? ''))];

/**
 * Keeps the filters and the page of a list in the address, so that back, reload and links find them again. What the
 * address names but the list doesn't know counts as the default.
 */
export function useAddressFilters<F extends Filters>(defaults: F, choices: Choices<F> = {}) {
  const navigate = useNavigate();
  const location = useLocation();
  // The router may draw a change of address late; a field being typed in can't wait for it.
  const [shown, setShown] = useState(location.search);
  const underWay = useRef<string[]>([]);
  const isBack = useNavigationType() === 'POP';

  // biome-ignore lint/correctness/useExhaustiveDependencies: only another address counts
  useEffect(() => {
    const arrived = underWay.current.indexOf(location.search);
    underWay.current = underWay.current.slice(arrived + 1);
    // Back may lead to one that was chosen here and has never been drawn.
    if (arrived >= 0 && !isBack) return;
    underWay.current = [];
    setShown(location.search);
  }, [location.search]);

  const params = new URLSearchParams(shown);
  const filters = Object.fromEntries(
    Object.entries(defaults).map(([name, fallback]) => {
      const value = params.get(name) ?? fallback;
      return [name, choices[name]?.includes(value) === false ? fallback : value];
    }),
  ) as F;
  const page = Number(params.get('page'));

  function open(replace: boolean) {
    const text = params.toString();
    const search = text && `?${text}`;
    if (search === shown) return;
    setShown(search);
    underWay.current.push(search);
    navigate({ search, hash: location.hash }, { replace, state: location.state, preventScrollReset: true });
  }

  return {
    filters,
    page: Number.isInteger(page) && page > 0 ? page : 1,
    set(change: Partial<F>): void {
      for (const [name, value] of Object.entries(change)) {
        if (value === undefined || value === defaults[name]) params.delete(name);
        else params.set(name, value);
      }
      params.delete('page');
      // A text is typed letter by letter: going back must not take them off one at a time.
      open(!Object.keys(change).some((name) => name in choices));
    },
    setPage(next: number): void {
      if (next > 1) params.set('page', String(next));
      else params.delete('page');
      open(false);
    },
  };
}
