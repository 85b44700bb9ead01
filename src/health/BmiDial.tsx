/*
 * Draws the BMI categories as coloured bands of a half circle, with a name and a figure at each
 * and a needle for each measurement. Positions are given in per cent of the dial, and the gauge
 * helpers turn them into points and arcs. The order of drawing matters, as SVG paints later shapes
 * on top: bands, figures and names, needles, and last the hub over the needles' common end.
 */
import type { Body } from './figure';
import {
  type DialBand,
  dialArc,
  dialCenter,
  dialPoint,
  dialRadius,
  needleColor,
  needleRadius,
} from './gauge';
import { PlacedHealthFigure } from './HealthFigure';
import './BmiDial.css';

type Props = {
  label: string;
  bands: readonly DialBand[];
  /** Where they point to, in per cent of the dial. */
  needles: { key: string | number; percent: number }[];
  /** Whose body stands above the band of this category. */
  category?: string | null;
  body?: Body;
};

/** The categories in a half circle. What it shows is said in words around it. */
export function BmiDial({ label, bands, needles, category, body }: Props) {
  return (
    <svg className="bmi-dial" viewBox="0 -30 500 300" role="img" aria-label={label}>
      {bands.map(({ category: name, color, from, to }) => (
        <path key={name} d={dialArc(from, to)} fill="none" stroke={color} strokeWidth="52" />
      ))}
      {bands.map((band) => {
        // The name stands 35 units outside the dial's radius, and the figure is placed from the
        // same point.
        const { x, y } = dialPoint(band.nameAt, dialRadius + 35);
        // Compared without regard to case; with no category, no band matches. The other bands get
        // a figure that knows the sex but none of the body's other values.
        const isOwn = band.category.toLowerCase() === category?.toLowerCase();
        return (
          <g key={band.category}>
            <PlacedHealthFigure
              category={band.category}
              x={x - 17}
              y={y - 52}
              record={isOwn ? body : { sex: body?.sex }}
            />
            <text x={x} y={y}>
              {band.category.split(' ').map((word, line) => (
                <tspan key={word} x={x} dy={line ? '1em' : 0}>
                  {word}
                </tspan>
              ))}
            </text>
          </g>
        );
      })}
      {needles.map(({ key, percent }, index) => {
        // The index sets both length and colour, so the order of the needles must be that of any
        // legend beside the dial.
        const { x, y } = dialPoint(percent, needleRadius(index));
        return (
          <line
            key={key}
            x1={dialCenter.x}
            y1={dialCenter.y}
            x2={x}
            y2={y}
            stroke={needleColor(index)}
            strokeWidth="7"
            strokeLinecap="round"
          />
        );
      })}
      {needles.length > 0 && <circle cx={dialCenter.x} cy={dialCenter.y} r="17" />}
    </svg>
  );
}
