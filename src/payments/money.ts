/**
 * Money is whole centavos, from the field that it is typed into to the request that carries it. Only here is it turned
 * into pesos and back.
 */
export type Centavos = number;

type Amount = number | string | null | undefined;

/** 1040 for 10.4 and for "10.40"; what is missing or is no number counts as 0. */
export function centavosOf(pesos: Amount): Centavos {
  const amount = Number(pesos ?? 0);
  // 1.005 pesos are a hair less than that in binary.
  return Number.isFinite(amount) ? Math.round(Number((amount * 100).toFixed(3))) : 0;
}

/** As requests carry it: "10.40". */
export const pesosOf = (amount: Centavos): string => (amount / 100).toFixed(2);

export const sumOf = <Item>(items: readonly Item[], amountOf: (item: Item) => Amount): Centavos =>
  items.reduce((sum, item) => sum + centavosOf(amountOf(item)), 0);

const twoDecimals = new Intl.NumberFormat('en-PH', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** "₱1,234.50" */
export const moneyText = (amount: Centavos): string => `₱${twoDecimals.format(amount / 100)}`;

/** The same of an amount in pesos, as it comes from the server. */
export const pesoText = (pesos: Amount): string => moneyText(centavosOf(pesos));

/** How much of the whole, with one decimal and at most 100; null of nothing. */
export function shareOf(part: Centavos, whole: Centavos): number | null {
  return whole > 0 ? Math.min(100, Math.round((part / whole) * 1000) / 10) : null;
}

/** Shares an amount as evenly as centavos allow, none getting more than its capacity; the first ones get what is over. */
export function splitEvenly(amount: Centavos, capacities: readonly Centavos[]): Centavos[] {
  const given = capacities.map(() => 0);
  let open = capacities.flatMap((capacity, index) => (capacity > 0 ? [index] : []));
  let rest = amount;
  while (open.length > 0 && rest > 0) {
    const share = Math.floor(rest / open.length);
    const extra = rest % open.length;
    const offers = new Map(open.map((index, place) => [index, share + (place < extra ? 1 : 0)]));
    const full = open.filter((index) => (capacities[index] ?? 0) < (offers.get(index) ?? 0));
    for (const index of full.length ? full : open) {
      given[index] = full.length ? (capacities[index] ?? 0) : (offers.get(index) ?? 0);
      rest -= given[index] ?? 0;
    }
    if (full.length === 0) return given;
    open = open.filter((index) => !full.includes(index));
  }
  return given;
}

/** Fills each capacity in turn, until the amount is used up. */
export function fillInOrder(amount: Centavos, capacities: readonly Centavos[]): Centavos[] {
  let rest = amount;
  return capacities.map((capacity) => {
    const given = Math.max(0, Math.min(capacity, rest));
    rest -= given;
    return given;
  });
}
