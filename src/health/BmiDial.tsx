import type { Body } from './figure';
import {
  bandLimits,
  dialArc,
  dialBands,
  dialCenter,
  dialPoint,
  dialRadius,
  namePlaces,
  needleColor,
  needleRadius,
} from './gauge';
import { PlacedHealthFigure } from './HealthFigure';
import type { BmiAssessment } from './records';
import './BmiDial.css';

type Props = {
  thresholds?: BmiAssessment['thresholds'];
  /** Where they point to, in per cent of the dial. */
  needles: { key: string | number; percent: number }[];
  /** Whose body stands above the band of this category. */
  category?: string | null;
  body?: Body;
};

/** The five categories in a half circle. What it shows is said in words around it. */
export function BmiDial({ thresholds, needles, category, body }: Props) {
  const limits = bandLimits(thresholds);
  const places = namePlaces(limits);
  return (
    <svg
      className="bmi-dial"
      viewBox="0 -30 500 300"
      role="img"
      aria-label="Morvad BMI-for-age category gauge"
    >
      {dialBands.map(({ category: name, color }, index) => (
        <path
          key={name}
          d={dialArc(limits[index - 1] ?? 0, limits[index] ?? 100)}
          fill="none"
          stroke={color}
          strokeWidth="52"
        />
      ))}
      {dialBands.map((band, index) => {
        const { x, y } = dialPoint(places[index] ?? 0, dialRadius + 35);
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
