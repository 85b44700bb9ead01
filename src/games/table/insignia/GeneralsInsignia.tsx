/*
 * Draws the insignia of a rank as SVG, in a frame cut to its size. `drawn` picks the shapes and
 * `extentOf` gives their measures; the two have to change together, or an insignia is clipped or
 * sits off centre. Shapes are made around the origin and moved from there, and they take the
 * colour of the text, save for the flag with its own.
 */
import type { ReactNode } from 'react';
import { chevronPath, rays, shieldPath, starPath, trianglePath } from './shapes';
import './GeneralsInsignia.css';

type Sign = 'star' | 'sun' | 'triangle';

const rows: Record<string, [Sign, number]> = {
  COL: ['sun', 3],
  LTC: ['sun', 2],
  MAJ: ['sun', 1],
  CPT: ['triangle', 3],
  L1: ['triangle', 2],
  L2: ['triangle', 1],
};
const rowStep = 25;
const fiveStars = [
  [0, -11],
  [-14, -1],
  [14, -1],
  [-9, 15],
  [9, 15],
] as const;

const Sun = () => (
  <>
    <circle r="4" />
    <path d={rays} stroke="currentColor" strokeWidth="1.6" strokeLinecap="round" />
  </>
);
const signs: Record<Sign, ReactNode> = {
  star: <path d={starPath} />,
  sun: <Sun />,
  triangle: <path d={trianglePath} fillRule="evenodd" />,
};

const At = ({ x, y = 0, children }: { x: number; y?: number; children: ReactNode }) => (
  <g transform={`translate(${x} ${y})`}>{children}</g>
);

function Row({ sign, count }: { sign: Sign; count: number }) {
  // A row is centred on 0: three signs stand at -25, 0 and 25, two at -12.5 and 12.5. Five stars
  // take their fixed places instead.
  const places =
    sign === 'star' && count === 5
      ? fiveStars
      : Array.from({ length: count }, (_, index) => [(index - (count - 1) / 2) * rowStep, 0] as const);
  // The x is the key, so no two places of a row may share it.
  return places.map(([x, y]) => (
    <At key={x} x={x} y={y}>
      {signs[sign]}
    </At>
  ));
}

const Eyes = () =>
  [-19, 19].map((x) => (
    <At key={x} x={x}>
      <path d="M-15 0Q0-18 15 0Q0 18-15 0Z" fill="none" stroke="currentColor" strokeWidth="3" />
      <circle r="5" />
    </At>
  ));

const Flag = () => (
  <>
    <path d="M-31-22h62V0h-62z" fill="#2366bd" />
    <path d="M-31 0h62v22h-62z" fill="#d94c46" />
    <path d="M-31-22 0 0-31 22z" fill="#fff" />
    <path d="M-31-22h62v44h-62z" fill="none" stroke="currentColor" strokeWidth="2" />
    <g fill="#e9bd32">
      <circle cx="-20" r="4" />
      {[
        [-27.5, -15.5],
        [-27.5, 15.5],
        [-6, 0],
      ].map(([x, y]) => (
        <path key={`${x} ${y}`} d={starPath} transform={`translate(${x} ${y}) scale(0.27)`} />
      ))}
    </g>
  </>
);

function drawn(rank: string | undefined): ReactNode {
  if (!rank) return <path d={shieldPath} fill="none" stroke="currentColor" strokeWidth="3" />;
  if (rank === 'FLAG') return <Flag />;
  if (rank === 'SPY') return <Eyes />;
  // The chevron reaches from -16 to 7, so moving it down by 4.5 centres it.
  if (rank === 'PVT') return <path d={chevronPath} transform="translate(0 4.5)" />;
  // Together the three reach from -21 to 24; their middle lies about 2 below the centre, which
  // `extentOf` allows for.
  if (rank === 'SGT')
    return [-5, 6, 17].map((y) => <path key={y} d={chevronPath} transform={`translate(0 ${y})`} />);
  // A rank outside `rows` becomes stars, counted by its second character: 'G3' gives three, and
  // one without a digit there gives a single star.
  const [sign, count] = rows[rank] ?? ['star', Number(rank[1]) || 1];
  return <Row sign={sign} count={count} />;
}

/** Half the width and height of what is drawn, and how far its middle lies below the centre. */
function extentOf(rank: string | undefined): [number, number, number?] {
  if (!rank) return [21, 26];
  if (rank === 'FLAG') return [32, 23];
  if (rank === 'SPY') return [36, 12];
  if (rank === 'PVT') return [24, 13];
  if (rank === 'SGT') return [24, 24, 2];
  if (rank === 'G5') return [25, 24, 2];
  // Counts as `drawn` does, so that the frame fits the signs.
  const count = rows[rank]?.[1] ?? (Number(rank[1]) || 1);
  // Half the way between the outer signs, plus 12 for half a sign: three signs give 25 + 12 = 37.
  return [((count - 1) * rowStep) / 2 + 12, 13];
}

function frameOf(rank: string | undefined): string {
  const [across, down, lower = 0] = extentOf(rank);
  // The corner comes first, then the full size: 'SGT' gives '-24 -22 48 48'.
  return [-across, lower - down, 2 * across, 2 * down].join(' ');
}

/** The insignia of a rank, as tall as the text around it; without a rank, the shield of a piece that is hidden. */
export const GeneralsInsignia = ({ rank }: { rank?: string }) => (
  <svg className="generals-insignia" viewBox={frameOf(rank)} fill="currentColor" aria-hidden="true">
    {drawn(rank)}
  </svg>
);
