/*
 * Draws a symbolic person as SVG whose build and length follow a measurement. `figureShape` turns
 * the figure and body into a torso width and a vertical scale, and the drawing derives the clothes
 * and arms from these, while head and legs keep fixed coordinates. Two wrappers share that
 * drawing: one stands alone in the page, the other is placed at a point within a larger SVG. Both
 * are hidden from assistive technology, so the words must come from the caller.
 */
import { type Body, figureSex, figureShape, healthFigureFor } from './figure';
import './HealthFigure.css';

type FigureStyle = ReturnType<typeof healthFigureFor>;

/**
 * For paths that are strokes only: arms, mouth and collar.
 */
const round = { fill: 'none', strokeLinecap: 'round', strokeLinejoin: 'round' } as const;

/** In a box of 100 × 130 units, the feet at its lower edge. */
function HealthFigureDrawing({ figure, body }: { figure: FigureStyle; body?: Body }) {
  // The scale works on height alone. The shift of 121 × (1 − scale) keeps the shoes on the ground:
  // at 0.9 a point at 121 shrinks to 108.9 and is moved down by 12.1, back to 121. The shadow lies
  // outside the scaled group and stays as it is.
  const { torso, scale } = figureShape(figure, body);
  const isFemale = figureSex(body?.sex) === 'female';
  // Centred on x = 50: a torso of 30 runs from 35 to 65, its hem from 33 to 67, and the arms end
  // at 29 and 71. A wider torso thus moves sleeves and hem along with it.
  const [left, right] = [50 - torso / 2, 50 + torso / 2];
  const { color, skin, hair } = figure;
  return (
    <>
      <ellipse cx="50" cy="123" rx="32" ry="5" fill="#d8e5ed" />
      <g transform={`translate(0 ${121 * (1 - scale)}) scale(1 ${scale})`}>
        <path d="M42 88 38 117H50L52 92ZM58 88 62 117H50L48 92Z" fill="#244a70" />
        <path d="M37 117H51V122H33Q31 118 37 117ZM49 117H63Q69 118 67 122H49Z" fill="#294054" />
        {isFemale && (
          <path
            d="M32 31Q27 55 32 83L40 81 42 54ZM68 31Q73 55 68 83L60 81 58 54ZM65 23Q83 29 79 53 74 62 65 56 73 41 65 23Z"
            fill={hair}
          />
        )}
        <path d={`M${left} 62Q50 53 ${right} 62L${right + 2} 93Q50 99 ${left - 2} 93Z`} fill={color} />
        {isFemale && (
          <path
            d={`M${left + 3} 83H${right - 3}L${right + 2} 104H${left - 2}Z`}
            fill={color}
            stroke="#fff"
            strokeOpacity=".55"
            strokeWidth="1.5"
          />
        )}
        <path
          {...round}
          d={`M${left} 65Q${left - 10} 77 ${left - 6} 94M${right} 65Q${right + 10} 77 ${right + 6} 94`}
          stroke={skin}
          strokeWidth="7"
        />
        <path d="M44 56V66Q50 72 56 66V56Z" fill={skin} />
        <ellipse cx="50" cy="35" rx="17" ry="21" fill={skin} />
        <path
          d={
            isFemale
              ? 'M32 38Q28 11 48 10 74 9 69 39L60 21Q50 33 32 38Z'
              : 'M33 38Q28 13 48 11 73 9 69 39L60 20Q50 32 33 38Z'
          }
          fill={hair}
        />
        <circle cx="43" cy="36" r="1.5" fill="#273449" />
        <circle cx="56" cy="36" r="1.5" fill="#273449" />
        <path {...round} d="M45 47Q50 50 55 47" stroke="#875b54" strokeWidth="1.8" />
        <path
          {...round}
          d={isFemale ? 'M42 63 50 72 58 63M47 68 50 74 53 68' : 'M42 64 50 72 58 64'}
          stroke="#fff"
          strokeWidth="2.5"
        />
      </g>
    </>
  );
}

type Props = { figure?: FigureStyle; small?: boolean; record?: Body };

/** A symbolic body in the proportions of a measurement. What it shows is always said in words beside it. */
export function HealthFigure({ figure = healthFigureFor('Normal'), small, record }: Props) {
  // The trim removes the space left over when the figure is not small.
  const className = `health-figure ${small ? 'health-figure--small' : ''}`.trim();
  return (
    <svg className={className} viewBox="0 0 100 130" aria-hidden>
      <HealthFigureDrawing figure={figure} body={record} />
    </svg>
  );
}

/**
 * Takes a category instead of a ready figure and looks the figure up itself.
 */
type PlacedProps = { category: string | null | undefined; x: number; y: number; record?: Body };

/** The same within a larger drawing. */
export function PlacedHealthFigure({ category, x, y, record }: PlacedProps) {
  // A nested SVG has its own coordinates, so the same 100 × 130 drawing fits without change, at
  // about a third of its size (44 / 130 ≈ 0.34).
  return (
    <svg x={x} y={y} width="34" height="44" viewBox="0 0 100 130" aria-hidden>
      <HealthFigureDrawing figure={healthFigureFor(category)} body={record} />
    </svg>
  );
}
