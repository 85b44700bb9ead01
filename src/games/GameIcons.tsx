/*
 * Draws the menu icons of the games as inline SVG. Each icon passes its props to GameIcon, which
 * sets the grid, the outline style and the size, and adds shapes or Letters inside. The drawings
 * are hidden from screen readers, so the name of the game has to come from text beside them.
 */
import type { ReactNode } from 'react';

/**
 * A plain number is in pixels; a string can carry a unit, such as 1em.
 */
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

type LettersProps = { x: number; y: number; size: number; family?: string; children: string };

/**
 * Text is centred on x and stands on y as its baseline. It sets its own fill and stroke because it
 * would otherwise inherit the outline style of the svg.
 */
function Letters({ x, y, size, family, children }: LettersProps) {
  return (
    <text
      x={x}
      y={y}
      fontSize={size}
      fontFamily={family}
      fontWeight="800"
      textAnchor="middle"
      fill="currentColor"
      stroke="none"
    >
      {children}
    </text>
  );
}

export function ScrabbleGameIcon(props: Props) {
  return (
    <GameIcon {...props}>
      <rect x="3" y="3" width="18" height="18" rx="3" />
      <Letters x={10.2} y={15.4} size={12.5} family="serif">
        Q
      </Letters>
      <Letters x={16.8} y={19} size={5}>
        10
      </Letters>
    </GameIcon>
  );
}

/**
 * The eye is a filled dot, so it overrides the inherited fill and stroke.
 */
export function ChessGameIcon(props: Props) {
  return (
    <GameIcon {...props}>
      <path d="M7.5 20.5c0-4 3.7-4.8 4-8.3-1.6 1.8-3.4 2.3-5 2.6L4.5 12l3.8-5.2.2-3.3 3 1.7c4.8.2 8 4.4 8 10.3 0 1.8-.3 3.4-.9 5z" />
      <circle cx="11.3" cy="8.9" r="1" fill="currentColor" stroke="none" />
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

/**
 * The second path lifts the pen between strokes to draw a plus sign and a 7.
 */
export function DamathGameIcon(props: Props) {
  return (
    <GameIcon {...props}>
      <circle cx="12" cy="12" r="9" />
      <path d="M6.2 12h4M8.2 10v4M12.8 9h4.4l-2.6 6.5" />
    </GameIcon>
  );
}
