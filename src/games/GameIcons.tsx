import type { ReactNode } from 'react';

type Props = { size?: number | string };

/** Drawn on the grid of the other menu icons: 24 units, in the colour of the text beside them. */
function GameIcon({ size = 24, children }: Props & { children: ReactNode }) {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      {children}
    </svg>
  );
}

function Letters({ x, y, size, children }: { x: number; y: number; size: number; children: string }) {
  return (
    <text x={x} y={y} fontSize={size} fontWeight="800" textAnchor="middle" fill="currentColor" stroke="none">
      {children}
    </text>
  );
}

export function ScrabbleGameIcon(props: Props) {
  return (
    <GameIcon {...props}>
      <rect x="3" y="3" width="18" height="18" rx="3" />
      <path d="M7 15.5 10.5 7 14 15.5M8.2 12.8h4.6" />
      <Letters x={17} y={18.2} size={6}>
        1
      </Letters>
    </GameIcon>
  );
}

export function ChessGameIcon(props: Props) {
  return (
    <GameIcon {...props}>
      <path d="M7 21h10M8 18h8M9.5 18c.4-3 .7-5 .7-7h3.6c0 2 .3 4 .7 7" />
      <path d="M8.5 11h7" />
      <circle cx="12" cy="6.5" r="3.2" />
    </GameIcon>
  );
}

export function GeneralsGameIcon(props: Props) {
  return (
    <GameIcon {...props}>
      <path d="M7 3.5h10l5 8.5-5 8.5H7L2 12z" />
      <Letters x={12} y={14.6} size={7.2}>
        SPY
      </Letters>
    </GameIcon>
  );
}

export function DamaGameIcon(props: Props) {
  return (
    <GameIcon {...props}>
      <circle cx="12" cy="12" r="9" />
      <path d="m8 12.2 2.8 2.8L16 9.5" />
    </GameIcon>
  );
}

export function DamathGameIcon(props: Props) {
  return (
    <GameIcon {...props}>
      <circle cx="12" cy="12" r="9" />
      <path d="M6.2 12h4M8.2 10v4M12.8 9h4.4l-2.6 6.5" />
    </GameIcon>
  );
}
