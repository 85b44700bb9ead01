/*
 * Picks the accent, the soft background and the ink of a person's card. Teachers take theirs from
 * the class program; for others a hue is computed from their record, so it stays the same without
 * being stored. A photo can supply colours instead, by its average.
 */
import { averageColor, pixelsOf } from '@/app/ui/photoColor';
import { programColors } from '@/scheduling/programColors';
import type { ChartPerson } from '../chartRecords';

export type CardTone =
  | 'primary'
  | 'sslg'
  | 'secondary'
  | 'officer'
  | 'representative'
  | 'president'
  | 'member'
  | 'staff'
  | 'adviser'
  | 'subject-teacher';

export type CardColors = { accent: string; soft: string; ink: string };

/**
 * hueOf picks by index, so a change in the order or number of hues recolours people.
 */
const organizationHues = [
  212, 18, 136, 278, 44, 188, 326, 94, 244, 4, 164, 302, 62, 226, 348, 116, 260, 30, 198, 290,
] as const;

const leadership: readonly CardTone[] = ['primary', 'secondary', 'sslg', 'president'];

export function isTeacherLike(person: ChartPerson, tone: CardTone): boolean {
  // The tone is searched too, so a card with the tone 'adviser' counts as a teacher's whatever the
  // record says.
  const role = [person.position, person.designation, tone].join(' ');
  return person.person_type === 'teacher' || /teacher|adviser|principal|school head/i.test(role);
}

function hueOf(key: string): number {
  // The hash stays within 32 bits and can be negative, hence Math.abs. The key 'a' gives 97, and
  // 97 % 20 = 17 picks hue 30.
  let hash = 0;
  for (let at = 0; at < key.length; at++) hash = (Math.imul(31, hash) + key.charCodeAt(at)) | 0;
  return organizationHues[Math.abs(hash) % organizationHues.length] as number;
}

/** A person's colours on every chart; teachers have those of their classes in the class program. */
export function personCardColors(person: ChartPerson, tone: CardTone): CardColors {
  if (isTeacherLike(person, tone)) {
    const { border, background, text } = programColors(null, person);
    return { accent: border, soft: background, ink: text };
  }
  const { person_type, id, name, position } = person;
  const hue = hueOf([person_type || 'person', id || name || 'unknown', position || tone].join(':'));
  const strong = leadership.includes(tone);
  return {
    accent: strong ? `hsl(${hue} 82% 35%)` : `hsl(${hue} 67% 43%)`,
    soft: strong ? `hsl(${hue} 76% 90%)` : `hsl(${hue} 70% 95%)`,
    ink: `hsl(${hue} 74% 22%)`,
  };
}

/** The colours of a photo: its own average, in which strong colours count for more. */
export function colorsOfPixels(pixels: ArrayLike<number>): CardColors | null {
  // A grey pixel weighs 1; one whose channels lie 240 apart weighs 1 + 240 / 80 = 4.
  const average = averageColor(pixels, (color) => 1 + (Math.max(...color) - Math.min(...color)) / 80);
  if (!average) return null;
  const accent = `rgb(${average.join(', ')})`;
  return {
    accent,
    soft: `color-mix(in srgb, ${accent} 18%, white)`,
    ink: `color-mix(in srgb, ${accent} 58%, #071a3b)`,
  };
}

/** None for a photo that is all white or black, or that can't be read. */
export function photoAccentColors(photo: HTMLImageElement): CardColors | null {
  const pixels = pixelsOf(photo, 24);
  return pixels && colorsOfPixels(pixels);
}
