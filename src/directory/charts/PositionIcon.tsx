/*
 * Picks the icon for a position by searching its text for known words, with a plain person for the
 * rest.
 */
import {
  Award,
  BookOpen,
  Briefcase,
  Eye,
  Flag,
  type LucideIcon,
  PenLine,
  RadioTower,
  Shield,
  Star,
  User,
  UserCheck,
  Users,
} from 'lucide-react';

/** The first that fits holds: a vice president wears the president's ribbon. */
const icons: [RegExp, LucideIcon][] = [
  [/principal/, Star],
  [/president/, Award],
  [/vice/, Flag],
  [/secretary/, PenLine],
  [/treasurer/, Briefcase],
  [/auditor/, Eye],
  [/information|pio/, RadioTower],
  [/sergeant|sgt|protocol/, Shield],
  [/adviser|coordinator/, UserCheck],
  [/teacher/, BookOpen],
  [/representative|board/, Users],
];

export function PositionIcon({ position }: { position: string }) {
  const text = position.toLowerCase();
  // The patterns are in lower case, hence the lowered text. Order decides between several matches:
  // "Board Adviser" gets the adviser's icon, since that pattern precedes the one for boards.
  const Icon = icons.find(([pattern]) => pattern.test(text))?.[1] ?? User;
  return <Icon size="1em" aria-hidden />;
}
