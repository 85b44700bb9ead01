import { ArrowLeftRight, Box, FolderTree, type LucideIcon, MapPin } from 'lucide-react';

const icons: Record<string, LucideIcon | undefined> = { Locations: MapPin, Categories: FolderTree };

/** What a figure counts, by its label. */
export const figureIcon = (label: string): LucideIcon =>
  icons[label] ?? (/transaction/i.test(label) ? ArrowLeftRight : Box);
