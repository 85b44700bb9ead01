/**
 * Draws the decorative school scene as one inline SVG in a 1000 by 600 view box, hidden from
 * assistive technology. Shapes are painted in document order, so the sun and hills lie behind the
 * building, and the flag and learners in front of it. The rays, windows and learners are
 * multiplied out by index from a few starting numbers.
 */
const range = (count: number) => Array.from({ length: count }, (_, index) => index);

/**
 * Left edge of the first window in each wing. Five windows 50 apart and 36 wide run from 136 to
 * 372, clear of the porch at 402.
 */
const wings = [136, 624];
/**
 * Half steps give 11.25 to 168.75 degrees. Each ray starts left of the centre and turns clockwise,
 * so the eight fan out over the upper half only.
 */
const rays = range(8).map((index) => (index + 0.5) * 22.5);
/** Rows of learners, the farthest first: baseline, size, distance between two, first place from the middle. */
const rows = [
  { y: 500, scale: 0.62, gap: 34, from: 62 },
  { y: 530, scale: 0.8, gap: 44, from: 72 },
  { y: 572, scale: 1.05, gap: 58, from: 88 },
];

export function SchoolPicture() {
  // In the farthest row the first pair stands at 438 and 562, the last at -4 and 1004. The key
  // needs the side, because index 0 yields "0" on both sides.
  return (
    <svg className="school-picture" viewBox="0 0 1000 600" aria-hidden="true">
      <defs>
        <g id="learner">
          <path className="learner-lower" d="M-11 -2 L-13 26 H13 L11 -2 Z" />
          <path className="learner-shirt" d="M-14 4 V-14 Q-14 -24 -5 -24 H5 Q14 -24 14 -14 V4 Z" />
          <circle className="learner-hair" cy="-34" r="10" />
        </g>
      </defs>

      <g transform="translate(500 330)">
        <circle className="sun" r="118" />
        {rays.map((angle) => (
          <rect
            key={angle}
            className="sun"
            x="-190"
            y="-13"
            width="44"
            height="26"
            rx="4"
            transform={`rotate(${angle})`}
          />
        ))}
      </g>
      <path
        className="hills"
        d="M-1000 400 Q-300 320 0 372 Q120 300 250 350 T520 340 T760 338 T1000 360 Q1400 330 2000 400 V480 H-1000 Z"
      />

      <path className="roof" d="M84 372 L150 302 H850 L916 372 Z" />
      <rect className="wall" x="112" y="372" width="776" height="104" />
      {wings.map((left) =>
        range(5).map((index) => (
          <g key={`${left}-${index}`} transform={`translate(${left + index * 50} 392)`}>
            <rect className="window" width="36" height="46" />
            <path className="window-bars" d="M12 0 V46 M24 0 V46 M0 15 H36 M0 30 H36" />
          </g>
        )),
      )}
      <path className="porch-roof" d="M388 344 L500 276 L612 344 Z" />
      <rect className="porch" x="402" y="344" width="196" height="132" />
      <rect className="window" x="468" y="388" width="64" height="88" />
      <path className="porch-columns" d="M414 344 V476 M446 344 V476 M554 344 V476 M586 344 V476" />
      <rect className="ground" x="-1000" y="476" width="3000" height="124" />
      <rect className="steps" x="386" y="470" width="228" height="12" />

      <g className="flag" transform="translate(500 0)">
        <rect className="pole" x="-2.5" y="50" width="5" height="472" />
        <circle className="sun" cy="47" r="6" />
        <path className="flag-blue" d="M2.5 60 H112 V87 H2.5 Z" />
        <path className="flag-red" d="M2.5 87 H112 V114 H2.5 Z" />
        <path className="flag-white" d="M2.5 60 L50 87 L2.5 114 Z" />
        <circle className="sun" cx="18" cy="87" r="6" />
      </g>

      {rows.map(({ y, scale, gap, from }) =>
        range(14).map((index) =>
          [-1, 1].map((side) => (
            <use
              key={`${y}-${index * side}-${side}`}
              href="#learner"
              transform={`translate(${500 + side * (from + index * gap)} ${y}) scale(${scale})`}
            />
          )),
        ),
      )}
    </svg>
  );
}
