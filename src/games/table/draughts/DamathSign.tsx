import type { DamathSign as Sign } from '../../rules/dama/board';

/** What a landing on the square does with the numbers of both chips. */
export const DamathSign = ({ sign }: { sign: Sign }) => (
  <span className="damath-sign" data-sign={sign}>
    {sign}
  </span>
);
