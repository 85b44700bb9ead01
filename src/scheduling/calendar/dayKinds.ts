import './dayKinds.css';
import { Ban, CalendarDays, Contrast, Flag, type LucideIcon, PartyPopper, School, Star } from 'lucide-react';
import type { DayKind } from '../calendarModel';

/** In the order of the colour guide. Each kind has a sign, so that none is told by its colour alone. */
export const dayKinds: { kind: DayKind; label: string; icon?: LucideIcon }[] = [
  { kind: 'class-day', label: 'Whole day', icon: School },
  { kind: 'half-day', label: 'Half day', icon: Contrast },
  { kind: 'holiday', label: 'Holiday', icon: PartyPopper },
  { kind: 'event', label: 'School event', icon: CalendarDays },
  { kind: 'activity', label: 'Activity', icon: Star },
  { kind: 'boundary', label: 'Term boundary', icon: Flag },
  { kind: 'no-class', label: 'No class', icon: Ban },
  { kind: 'weekend', label: 'Weekend' },
];
