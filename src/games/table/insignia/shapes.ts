/** The signs of which insignia consist, each around its own centre. */

const point = (radius: number, turns: number): string => {
  // Turns run clockwise from the top, as y grows downwards: 0 is up, 0.25 is right.
  const angle = turns * 2 * Math.PI;
  return `${(radius * Math.sin(angle)).toFixed(2)} ${(-radius * Math.cos(angle)).toFixed(2)}`;
};

/**
 * Tips at radius 10 alternate with notches at 4.
 */
export const starPath = `M${Array.from({ length: 10 }, (_, tip) => point(tip % 2 ? 4 : 10, tip / 10)).join('L')}Z`;

export const rays = Array.from({ length: 7 }, (_, ray) => `M${point(5, ray / 7)}L${point(11, ray / 7)}`).join(
  '',
);

/**
 * Both outlines run the same way round, so the inner one is a hole only with the `evenodd` fill
 * rule.
 */
export const trianglePath = 'M0-11 11 11H-11ZM0-2.5 5 7H-5Z';

export const chevronPath = 'M-23 0 0-16 23 0V7L0-9-23 7Z';

export const shieldPath = 'M0-24 19-17V0C19 12 10 19 0 24-10 19-19 12-19 0V-17Z';
