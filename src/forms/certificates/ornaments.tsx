/** Drawn, not written: few machines have these signs in their typefaces. */

const eight = [8, 20, 32, 44, 56, 68, 80, 92];

const star = 'M12 7.6l1.3 2.7 3 .4-2.2 2.1.6 3-2.7-1.5-2.7 1.5.6-3-2.2-2.1 3-.4z';

/** A diamond of four, ❖. */
export function FourDiamonds() {
  return (
    <svg viewBox="0 0 24 24" aria-hidden>
      <path
        fill="currentColor"
        d="M12 1l4.8 4.8L12 10.6 7.2 5.8zM12 13.4l4.8 4.8L12 23l-4.8-4.8zM5.8 7.2l4.8 4.8-4.8 4.8L1 12zM18.2 7.2L23 12l-4.8 4.8-4.8-4.8z"
      />
    </svg>
  );
}

/** ◆ */
export function Diamond() {
  return (
    <svg viewBox="0 0 24 24" aria-hidden>
      <path fill="currentColor" d="M12 3l9 9-9 9-9-9z" />
    </svg>
  );
}

function Medal() {
  return (
    <svg viewBox="0 0 24 30" aria-hidden>
      <path fill="currentColor" opacity="0.75" d="M7 17v12l5-3.5 5 3.5V17z" />
      <circle cx="12" cy="11.5" r="10" fill="#fffef8" stroke="currentColor" strokeWidth="1.6" />
      <circle cx="12" cy="11.5" r="7.4" fill="none" stroke="currentColor" strokeWidth="0.9" />
      <path fill="currentColor" d={star} />
    </svg>
  );
}

/** A ribbon down the left side, with medals on it. */
export function MedalBand() {
  return (
    <div className="medal-band">
      {eight.map((height) => (
        <span key={height} style={{ top: `${height}%` }}>
          <Medal />
        </span>
      ))}
    </div>
  );
}
