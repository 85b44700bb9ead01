/*
 * Offers the replay speeds as a select; its value comes back as text, so it is made a number
 * before it reaches the replay.
 */
import { Select } from '@/app/ui/Select';
import { type Replay, type Speed, speeds } from './useReplay';

export const SpeedSelect = ({ label, replay }: { label: string; replay: Replay }) => (
  <Select
    aria-label={label}
    value={replay.speed}
    onChange={(event) => replay.setSpeed(Number(event.target.value) as Speed)}
  >
    {speeds.map((value) => (
      <option key={value} value={value}>
        {value}×
      </option>
    ))}
  </Select>
);
