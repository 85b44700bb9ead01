/*
 * Draws the BMI categories as a half circle with a needle for each measurement it is given. The
 * bands are worked out once, when the module loads, and bands and needles share the scale of
 * bmiGaugePercent, so a needle ends in the band of its category. SVG paints in order: the arcs
 * come first, then figures and names, then needles, and last the hub that covers their inner ends.
 */
import { dialArc, dialCenter, dialPoint, dialRadius, needleColor, needleRadius } from '@/health/gauge';
import { PlacedHealthFigure } from '@/health/HealthFigure';
import { type AdultPreview, bmiBands, bmiCategory, bmiGaugePercent } from './adultBmi';
import '@/health/BmiDial.css';

type Props = {
  needles: AdultPreview[];
  /** Whose body stands above the band of its category. */
  shown: AdultPreview | null;
};

/**
 * Each band starts where the one before it ends. The first has none before it and starts from 0,
 * which lies below the scale and is held at 0 percent. The name stands at the middle of its band,
 * 35 beyond the dial's radius.
 */
const bands = bmiBands.map((band, index) => {
  const from = bmiGaugePercent(bmiBands[index - 1]?.below ?? 0);
  const to = bmiGaugePercent(band.below);
  return { ...band, from, to, name: dialPoint((from + to) / 2, dialRadius + 35) };
});

/** The four categories in a half circle. What it shows is said in words around it. */
export function AdultBmiDial({ needles, shown }: Props) {
  return (
    <svg className="bmi-dial" viewBox="0 -30 500 300" aria-hidden>
      {bands.map(({ category, color, from, to }) => (
        <path key={category} d={dialArc(from, to)} fill="none" stroke={color} strokeWidth="52" />
      ))}
      {bands.map(({ category, name: { x, y } }) => (
        <g key={category}>
          <PlacedHealthFigure
            category={category}
            x={x - 17}
            y={y - 52}
            record={shown && bmiCategory(shown.bmi) === category ? shown : undefined}
          />
          <text x={x} y={y}>
            {category}
          </text>
        </g>
      ))}
      {needles.map(({ measurement_date, bmi }, index) => {
        // The place in the list sets length and colour, so the order of the needles matters. Their
        // dates are the keys and must differ.
        const { x, y } = dialPoint(bmiGaugePercent(bmi), needleRadius(index));
        return (
          <line
            key={measurement_date}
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
